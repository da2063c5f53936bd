/*
 * Holds the state behind the form for a new or an existing inventory item and sends the result.
 * `save` checks the fields and hands `send` to `write`; from there an existing item goes through
 * `edits` and a new one through `create`. `base` is what edits are compared with and supplies the
 * revision sent with them. A stored edit and a version loaded after a conflict both replace it, so
 * whatever needs the previous version must read it first.
 */
import { computed, proxyRefs, reactive, ref, shallowRef, type Ref } from 'vue'
import { useCreateOnce } from '@/composables/useCreateOnce'
import { isSavedAs } from '@/utils/isSavedAs'
import { readDataUrl } from '@/utils/dataUrl'
import { createSavesInOrder } from '@/composables/savesInOrder'
import { useDialogResult } from '@/composables/useDialogResult'
import { useRecordConflict } from '@/composables/useRecordConflict'
import { useToolAction } from '@/composables/useToolAction'
import { inventoryApi as api, type ItemEditBody, type NewItemBody } from './api'
import {
  createInventoryRequestIdKeeper,
  mergeItemFields,
  MOST_GOODS,
  normalizeItemFields,
  type InventoryItem,
  type ItemFields,
} from './records'
import { FAILED } from '../shared/texts'

/**
 * Turns the fields into texts for the inputs. A minimum of `null` becomes '' and 0 becomes '0', so
 * "none" and zero stay apart.
 */
const textsOf = (fields: ItemFields) => ({
  ...fields,
  minimum: fields.minimum === null ? '' : String(fields.minimum),
})

/** Form of a new or existing item. Quantities of an existing item change only by stock actions. */
export function useItemForm(
  open: Ref<boolean>,
  code: string,
  item: InventoryItem | undefined,
  tell: { done: () => unknown; found: (earlier: InventoryItem) => unknown; outdated: () => unknown },
) {
  /** The values before any edit. */
  const base = shallowRef<Partial<InventoryItem>>(item ?? EMPTY_ITEM)
  const form = reactive({ ...textsOf(normalizeItemFields(base.value)), quantity: '0', location: '' })
  const photo = shallowRef<File | null>(null)
  const isPhotoRemoved = ref(false)
  // Removal counts only if the stored item has a photo. Choosing a file and dropping it again on
  // an item without one leaves nothing to send.
  const hasPhotoChanged = computed(() => !!photo.value || (isPhotoRemoved.value && !!base.value.photo))
  // JSON text depends on the order of keys, so both sides pass through the same function before
  // they are compared. The defaults for location and quantity come before `base`, which overrides
  // them where it has values.
  const isDirty = computed(
    () =>
      hasPhotoChanged.value ||
      JSON.stringify(normalizeItemFields(form, !item)) !==
        JSON.stringify(normalizeItemFields({ location: '', quantity: 0, ...base.value }, !item)),
  )

  const isChecked = ref(false)
  const problems = computed(() => ({
    unit: form.unit.trim() ? '' : '단위를 입력해 주세요.',
    quantity: item || isCount(form.quantity) ? '' : WRONG_COUNT,
    minimum: !form.minimum || isCount(form.minimum) ? '' : WRONG_COUNT,
  }))

  const write = useToolAction({ failure: FAILED })
  const { finish, afterLeave } = useDialogResult(open, () => write.isOutdated() && tell.outdated())
  const end = () => finish(tell.done)
  const stamp = createInventoryRequestIdKeeper()
  const edits = createSavesInOrder<ItemEditBody, unknown>({
    send: (body) => api.action(code, item!.id, stamp(body)),
    read: () => api.item(code, item!.id),
    // Action and revision belong to the request, not to the item, so they are left out when the
    // stored item is compared with what was sent.
    isHeld: (stored, { action: _action, revision: _revision, ...fields }) => isSavedAs(stored, fields),
    // The next edit takes its revision from here; without this step it would carry the one from
    // before the last save.
    follow: (stored) => void (base.value = stored as InventoryItem),
  })
  const { create } = useCreateOnce<NewItemBody, InventoryItem>({
    isIdempotent: true,
    // Looks for the item among the first 100 active ones that match the trimmed name.
    async find({ name }) {
      const params = { search: name.trim(), archived: false, page: 1, page_size: 100 }
      return (await api.list(code, 'items', params)).results
    },
    // Rows of the item list don't contain all fields: take the missing ones from the request.
    valuesOf: ({ name, category, unit, specification, note, total, locations }, sent) => ({
      ...sent,
      name,
      category,
      unit,
      specification,
      note,
      quantity: total,
      location: locations[0] ?? sent.location,
    }),
    show: (earlier) => finish(() => tell.found(earlier)),
    repeat: save,
  })

  const conflicts = ref<(keyof ItemFields)[]>([])
  const hasPhotoConflict = ref(false)
  const conflict = useRecordConflict(write, {
    read: () => api.item(code, item!.id),
    // Merging and the photo check both compare with the old `base`, so it is replaced last.
    // Replaced earlier, it would equal `latest`, and no photo conflict could show.
    take(latest) {
      const merged = mergeItemFields(form, base.value, latest)
      Object.assign(form, textsOf(merged.values))
      conflicts.value = merged.conflicts
      hasPhotoConflict.value = hasPhotoChanged.value && (latest.photo || '') !== (base.value.photo || '')
      base.value = latest
    },
  })

  return proxyRefs({
    item,
    form,
    /** The latest known version of the item. */
    base,
    photo,
    isPhotoRemoved,
    isDirty,
    problems: computed<Record<string, string>>(() => ({
      ...(isChecked.value && problems.value),
      ...write.fields.value,
    })),
    busy: write.busy,
    error: write.error,
    conflict,
    conflicts,
    hasPhotoConflict,
    save,
    afterLeave,
  })

  // `isChecked` is set before any return, so a refused attempt still makes the errors visible.
  async function save() {
    isChecked.value = true
    if (!open.value || conflict.state === 'open' || !form.name.trim()) return
    if (Object.values(problems.value).some(Boolean)) return
    await write.act(send, end)
  }

  async function send() {
    // `undefined` adds no key when spread, so an unchanged photo isn't sent, while '' stands for a
    // removed one. A chosen file wins over the removal mark.
    const picture = hasPhotoChanged.value
      ? { photo: photo.value ? await readDataUrl(photo.value) : '' }
      : undefined
    const fields = normalizeItemFields(form)
    // The body is a function, so the revision is read when `edits` calls it. Fields and photo are
    // already fixed by then.
    if (item)
      return edits.save(() => ({ ...fields, ...picture, action: 'edit', revision: base.value.revision! }))
    const sent = { ...fields, ...picture, quantity: Number(form.quantity), location: form.location }
    return create(sent, () => api.create(code, stamp(sent)))
  }
}

const EMPTY_ITEM: Partial<InventoryItem> = { name: '', category: 'teaching', unit: '개' }
const WRONG_COUNT = `0~${MOST_GOODS.toLocaleString('ko-KR')} 사이의 정수로 입력해 주세요.`
/**
 * Blank text needs its own check, because `Number('')` is 0 and would pass as a count.
 */
function isCount(text: string) {
  const count = Number(text)
  return !!text.trim() && Number.isInteger(count) && count >= 0 && count <= MOST_GOODS
}
