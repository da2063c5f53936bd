import { computed, ref, shallowRef, watch } from 'vue'
import { listTags } from '@/api/tags'
import { useLoad } from '@/composables/useLoad'
import { useNotifications } from '@/core/overlay/notifications'

/** Fields that the forms of members and employees share. Dates are "YYYY-MM-DD"; tags are ids as strings. */
export interface PersonFormState {
  name: string
  gender: string
  birth: string | null
  tel: string
  sub_tel: string
  sub_tel_relation: string
  email: string
  address: string
  address_detail: string
  additional_info: string
  tags: string[]
  start_day: string | null
  end_day: string | null
  end_reason: string
  status: string
  photo_url: string
}
/** Relations of a person who answers somebody else's phone number. */
export const RELATIONS = ['배우자', '어머니', '아버지', '자녀', '형제/자매', '조부모', '친척', '친구', '기타']
/** Fields that may stay empty; folded away on phones. */
export const OPTIONAL_FIELDS = [
  'sub_tel',
  'sub_tel_relation',
  'email',
  'address',
  'address_detail',
  'additional_info',
  'school',
] as const

/** State of a person's form, used by its fields and when saving. */
export interface PersonForm {
  form: PersonFormState
  photo: File | null
  isPhotoRemoved: boolean
  isPhotoEdited: boolean
  isBirthIncomplete: boolean
  errors: Partial<Record<string, string>>
  hasTriedToSave: boolean
  nameError?: string
  dropDeletedTags: () => void
  choosePhoto: (file: File | null) => void
  removePhoto: () => void
  restorePhoto: () => void
}

/** Photo, tags and errors of a person's form. `form` is the reactive input. */
export function usePersonForm<Form extends PersonFormState>(
  form: Form,
  { center, kind, isEdit }: { center: string; kind: 'member' | 'staff'; isEdit: boolean },
) {
  const notifications = useNotifications()
  const photo = shallowRef<File | null>(null)
  const isPhotoRemoved = ref(false)
  const isPhotoEdited = ref(false)
  const isBirthIncomplete = ref(false)
  let storedPhoto = ''
  /** The server's errors by field. Each is removed when its field changes. */
  const errors = ref<Partial<Record<string, string>>>({})
  const hasTriedToSave = ref(false)
  const nameError = computed(() =>
    hasTriedToSave.value && !form.name.trim() ? '이름을 입력해 주세요.' : errors.value.name,
  )
  const tags = useLoad({
    key: center,
    read: (_center, signal) => listTags(center, kind, signal),
    failure: '태그를 불러오지 못했습니다.',
  })
  const hasAskedTags = ref(false)

  watch(tags.loading, (isLoading) => isLoading || (hasAskedTags.value = true))
  watch(tags.error, (text) => text && notifications.error('태그를 불러오지 못했습니다.'))
  watch(
    () => ({ ...form }),
    (now, before) => {
      for (const field of Object.keys(errors.value) as (keyof Form)[])
        if (now[field] !== before[field]) delete errors.value[field as string]
    },
  )

  return {
    form,
    photo,
    isPhotoRemoved,
    isPhotoEdited,
    isBirthIncomplete,
    errors,
    hasTriedToSave,
    nameError,
    tags,
    hasAskedTags,
    dropDeletedTags,
    choosePhoto,
    removePhoto,
    restorePhoto,
  }

  function dropDeletedTags() {
    const known = tags.error.value ? undefined : tags.data.value?.map((tag) => String(tag.id))
    if (!known || form.tags.every((tag) => known.includes(tag))) return
    form.tags = form.tags.filter((tag) => known.includes(tag))
    notifications.info('삭제된 태그가 포함되어 있어 자동으로 제거했습니다.')
  }

  function choosePhoto(file: File | null) {
    photo.value = file
    if (!file) return
    restorePhoto()
    isPhotoRemoved.value = false
  }

  function removePhoto() {
    if (!isEdit) return
    storedPhoto = form.photo_url
    form.photo_url = ''
    isPhotoRemoved.value = true
  }

  /** Shows the stored photo again after a failed save, which hasn't removed it. */
  function restorePhoto() {
    if (isPhotoRemoved.value) form.photo_url = storedPhoto
  }
}

interface TaggedRecord {
  tags?: unknown
  tags_detail?: unknown
}
/** Returns the tag ids as strings. Records hold numbers, strings or whole tags. */
export function tagKeys({ tags, tags_detail }: TaggedRecord): string[] {
  const given = tags ?? tags_detail
  if (!Array.isArray(given)) return []
  return given
    .map((tag) => (typeof tag === 'object' ? tag?.id : tag))
    .map((id) => (['number', 'string'].includes(typeof id) ? String(id).trim() : ''))
    .filter(Boolean)
}
/** Whether the server hides the tags from this user. Saving a new tag would then remove the hidden ones. */
export const withholdsTags = ({ tags, tags_detail }: TaggedRecord) => !tags && !tags_detail

/**
 * Builds the body of a save. An update also sends emptied fields, except `neverEmpty`; the server keeps missing ones.
 */
export function personBody(entries: object, isUpdate: boolean, neverEmpty: string[]) {
  const body = new FormData()
  for (const [name, value] of Object.entries(entries)) {
    const text = String(value ?? '')
    if (text || (isUpdate && value !== undefined && !neverEmpty.includes(name))) body.append(name, text)
  }
  return body
}
