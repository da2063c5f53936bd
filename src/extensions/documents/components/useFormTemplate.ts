import { computed, ref } from 'vue'
import { ClientError } from '@/utils/clientError'
import { copyOf } from '@/utils/copyOf'
import { itemsBy, mergeRecord, type MergeRules } from '@/utils/mergeRecord'
import { createSavesInOrder } from '@/composables/savesInOrder'
import { formsApi as api } from '../api'
import { FORM_MEMBER_FIELDS } from '../helpers'
import type { FormTemplate } from '../records'

const GONE = '양식을 찾지 못했습니다. 목록을 다시 확인해 주세요.'

/**
 * Logic of the editor for one template. The server doesn't recognise repeated requests: after a request
 * without a response, the template is loaded and compared.
 */
export function useFormTemplate(code: string, template: FormTemplate) {
  const draft = ref(copyOf(template))
  /** The version that the edits are based on. */
  const begun = ref(copyOf(template))
  const saves = createSavesInOrder({
    send: (body: FormTemplate) => api.saveTemplate(code, body),
    read: readLatest,
    follow(stored, body) {
      begun.value = copyOf({ ...body, revision: stored.revision })
      draft.value.revision = stored.revision
    },
  })
  return {
    draft,
    isEdited: computed(() => contentOf(draft.value) !== contentOf(begun.value)),
    readLatest,
    takeLatest,
    save: () => saves.save(() => draft.value),
    choose,
  }

  async function readLatest() {
    const latest = (await api.templates(code)).find(({ id }) => id === template.id)
    if (!latest) throw new ClientError(GONE)
    return latest
  }

  /** Merges the edits with a colleague's version. */
  function takeLatest(latest: FormTemplate) {
    const { merged, contested } = mergeRecord(latest, draft.value, begun.value, RULES)
    draft.value = { ...merged, fields: inOrder(merged.fields) }
    begun.value = copyOf(latest)
    return contested
  }

  /**
   * Adds or removes a field. Keeps the order of the form, and fields that this version of the app doesn't
   * know.
   */
  function choose(key: string, isChosen: boolean) {
    const others = draft.value.fields.filter((one) => one !== key)
    draft.value.fields = isChosen ? inOrder([...others, key]) : others
  }
}

const placeOf = (key: string) => FORM_MEMBER_FIELDS.findIndex((field) => field.key === key)
const inOrder = (keys: string[]) => keys.sort((one, other) => placeOf(one) - placeOf(other))

/** Serialises the content, to detect edits. The order of the fields doesn't matter. */
const contentOf = ({ name, intro, fields, consents, ready }: FormTemplate) =>
  JSON.stringify([name, intro, [...fields].sort(), consents, ready])

const RULES: MergeRules<FormTemplate> = {
  id: '',
  kind: '',
  revision: '',
  name: '양식 이름',
  intro: '시작 안내',
  fields: '입력 항목',
  consents: itemsBy(
    ({ id }) => id,
    ({ label }, place) => label || `동의 항목 ${place + 1}`,
    { id: '', label: '제목', body: '내용' },
  ),
}
