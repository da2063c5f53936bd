/*
 * Holds the state of the portfolio editor, from loading through uploads to the save. Loaded data
 * goes through one function that fills the form and resets files, revision and edit state. A save
 * first uploads the chosen files and then sends a body built from the form, with the revision
 * deciding between creating and changing. If an earlier request turns out to have been stored, its
 * result is merged into the form before the next body is built. Id and revision are plain
 * variables shared by these steps.
 */
import { computed, ref, shallowRef, watch } from 'vue'
import { useRoute } from 'vue-router'
import { useCenter } from '@/composables/useCenter'
import { useLoad } from '@/composables/useLoad'
import { isExpired } from '@/core/errors'
import { useMemberTitleText } from '@/core/center/memberTitle'
import { ClientError } from '@/utils/clientError'
import { plainAddress } from '@/utils/links'
import { listOf } from '@/utils/listOf'
import { createRequestId } from '@/utils/requestIdentity'
import { queryValue } from '@/utils/queryValue'
import type { ListedMember } from '../shared/listedMember'
import { createSavesInOrder } from '@/composables/savesInOrder'
import { useLessonPreselection } from '../shared/useLessonPreselection'
import { useRecordForm } from '../shared/useRecordForm'
import { portfoliosApi as api, type WorkBody } from './api'
import {
  MOST_ASSETS,
  type PortfolioAsset,
  type PortfolioAssignmentSource,
  type PortfolioOptions,
  type PortfolioWork,
} from './records'
import { useWorkFiles } from './useWorkFiles'

export interface WorkLink {
  id: string
  name: string
  url: string
}
/**
 * Assets are already stored or copied and are sent by id; links are new ones, sent with name and
 * address. Newly chosen files are kept outside, in the upload state.
 */
interface WorkValues {
  lessonIds: number[]
  member?: ListedMember
  title: string
  date: string
  description: string
  assets: PortfolioAsset[]
  links: WorkLink[]
}
const STOPPED = '전송을 중지했습니다. 저장을 누르면 이어서 전송합니다.'

/** Form of a new or private work: its texts, and up to ten files and links. */
export function usePortfolioForm(workId?: string) {
  const code = useCenter()
  const route = useRoute()
  const memberText = useMemberTitleText()
  const isNew = !workId
  /** Created before the first save, so that uploaded and copied files can already refer to the work. */
  let id = workId ?? createRequestId()
  const wanted = isNew ? queryValue(route.query, 'member') : ''

  const form = ref<WorkValues>()
  const options = shallowRef<PortfolioOptions>()
  const work = useWorkFiles()
  const { files } = work
  let revision = 0

  const source = useLoad({
    key: [id, wanted],
    async read(_key, signal) {
      const answered = await api.options(code, signal)
      if (!answered.can_manage) throw new ClientError('작품을 등록할 권한이 없습니다.')
      if (!isNew) return { options: answered, stored: await readWork(signal) }
      // Without a member in the address no search is made, and the empty list leaves the member
      // undefined for the user to choose.
      const people = wanted ? await api.members(code, { member: wanted }, signal) : []
      return { options: answered, member: listOf<ListedMember>(people)[0] }
    },
    failure: '작품을 불러오지 못했습니다. 다시 시도해 주세요.',
    showsServerReason: true,
  })

  // Counts all three places in which material can wait: 4 assets, 3 files and 2 links make 9,
  // which leaves room for one more. Before the form is loaded, only files count.
  const count = computed(() => {
    const { assets = [], links = [] } = form.value ?? {}
    return assets.length + files.value.length + links.length
  })

  // If an earlier attempt proves to have been stored, takeStored receives the stored work together
  // with the body that was sent.
  const saves = createSavesInOrder({
    send: (body: WorkBody) => api.save(code, body),
    follow: takeStored,
  })
  // Returns the first obstacle to saving, or an empty string. Texts consisting of spaces count as
  // missing, as does a link that plainAddress can't read.
  const problem = computed(() => {
    const { member, title = '', date, links = [] } = form.value ?? {}
    if (!member || !title.trim() || !date) return memberText('회원, 작품 제목, 날짜를 입력해 주세요.')
    if (count.value < 1 || count.value > MOST_ASSETS)
      return `작품 자료를 1개 이상, ${MOST_ASSETS}개 이하로 추가해 주세요.`
    return links.every(({ url }) => plainAddress(url)) ? '' : '올바른 자료 링크를 입력해 주세요.'
  })
  // Only ids are compared, so a file that receives its uploadId during a save doesn't count as an
  // edit.
  const fileIds = () => files.value.map((one) => one.id)
  const record = useRecordForm<PortfolioWork>({
    failure: '처리하지 못했습니다. 다시 시도해 주세요.',
    source: () => [form.value, fileIds()],
    ready: () => !!form.value,
    isComplete: () => !problem.value,
    save,
    lessonIds: () => form.value?.lessonIds ?? [],
    page: (saved) => ({
      name: 'PortfolioDetail',
      params: { code, workId: saved.id },
      // The address may still name the member who was chosen first.
      query: route.query.member ? { member: String(saved.member.id) } : {},
    }),
    // A getter, so that the target follows the member chosen at the moment it is read.
    get back() {
      return isNew
        ? {
            name: 'Portfolios',
            params: { code },
            query: form.value?.member ? { member: String(form.value.member.id) } : {},
          }
        : { name: 'PortfolioDetail', params: { code, workId: id } }
    },
  })
  // Has to come after saves and record: begin uses both, and immediate can run it right here if
  // data is already present.
  watch(source.data, (loaded) => loaded && begin(loaded), { immediate: true, flush: 'sync' })

  return {
    code,
    isNew,
    id,
    source,
    options,
    form,
    files,
    work,
    record,
    /** Call this when the lesson field has preselected a lesson, which doesn't count as an edit. */
    initialized: useLessonPreselection(
      form,
      ({ lessonIds, ...values }) => [values, fileIds()],
      record.markUnedited,
    ),
    problem: computed(() => (record.isChecked ? problem.value : '')),
    isOutdated: computed(() => !isNew && record.problem === 'conflict'),
    // The room left is passed as a function, so it can be worked out from the current count: with
    // 7 items, 3 more fit.
    choose: (chosen: File[]) => work.choose(chosen, options.value!, () => MOST_ASSETS - count.value),
    changeMember,
    copy,
    readLatest,
  }

  async function readWork(signal?: AbortSignal) {
    const stored = await api.work(code, id, signal)
    // Checked on loading and on reloading, since a work may have been published elsewhere in the
    // meantime.
    if (stored.published) throw new ClientError('공개를 해제한 뒤 작품을 수정해 주세요.')
    return stored
  }

  // Starts the form over from loaded data, so unsaved texts, links and chosen files are dropped.
  // Marking it as unedited comes last, once all the values are in place.
  function begin(loaded: { options: PortfolioOptions; stored?: PortfolioWork; member?: ListedMember }) {
    const { stored } = loaded
    options.value = loaded.options
    // 0 stands for a work that isn't stored yet and makes api.save create it.
    revision = stored?.revision ?? 0
    form.value = {
      lessonIds: stored?.lesson_ids ?? [],
      member: stored?.member ?? loaded.member,
      title: stored?.title ?? '',
      date: stored?.date ?? loaded.options.today,
      description: stored?.description ?? '',
      assets: stored?.assets ?? [],
      links: [],
    }
    files.value = []
    work.refusals.value = []
    saves.forget()
    record.markUnedited()
  }

  /** Changes the member and gives the work a new id: a request without a response may have saved it for the previous member. */
  function changeMember(member?: ListedMember) {
    // The id, the revision and the remembered attempts belong together. Keeping an old attempt
    // would let the next save continue the work of the previous member.
    id = createRequestId()
    revision = 0
    saves.forget()
    record.forgetAttempt()
    form.value!.member = member
  }

  async function save() {
    try {
      // Uploading comes first, because bodyOf relies on each file having an uploadId.
      await work.upload({ centerCode: code, memberId: form.value!.member!.id, workId: id })
      // Passed as a function instead of a finished body, so that it can be built after takeStored
      // has changed the revision and the assets.
      return await saves.save(bodyOf)
    } catch (cause) {
      // Remembered uploads are dropped on an expiry, so the next save doesn't build on them. Other
      // failures keep them.
      if (isExpired(cause)) work.forgetUploads()
      // A stop by the user surfaces as an error of the upload; its message is replaced by one that
      // says how to continue.
      throw work.isStopped() ? new ClientError(STOPPED) : cause
    } finally {
      work.end()
    }
  }

  // Requires a loaded form, a chosen member and finished uploads. Kept assets come before uploaded
  // files, and takeStored depends on that order when it pairs them by position.
  function bodyOf(): WorkBody {
    const { lessonIds, member, title, date, description, assets, links } = form.value!
    return {
      id,
      member_id: member!.id,
      lesson_ids: lessonIds,
      title: title.trim(),
      date,
      description,
      expected_revision: revision,
      asset_ids: [...assets.map((asset) => asset.id), ...files.value.map(({ uploadId }) => uploadId!)],
      links: links.map(({ name, url }) => ({ name, url })),
    }
  }

  /**
   * Updates the form after an earlier request without a response has stored the work. The stored files and links replace those
   * that were sent, so that the next save doesn't add them again. Later edits are kept.
   */
  function takeStored(stored: PortfolioWork, sent: WorkBody) {
    const { assets, links } = form.value!
    revision = stored.revision
    // Example: sent ids k, u1, u2 and one link; stored are k, files f1 and f2, and link l1. Added
    // is then f1, f2, l1, and the uploads without an asset of the same id are u1 and u2. By
    // position, u1 became f1 and u2 became f2.
    const added = stored.assets.filter((asset) => !sent.asset_ids.includes(asset.id))
    const [newFiles, newLinks] = ['file', 'link'].map((kind) => added.filter((asset) => asset.kind === kind))
    const uploads = sent.asset_ids.filter((one) => !stored.assets.some((asset) => asset.id === one))
    for (const [at, upload] of uploads.entries()) {
      const known = files.value.findIndex(({ uploadId }) => uploadId === upload)
      // A file removed since the request has no match. Its stored asset is then left out of
      // assets, so the next save doesn't list it and the removal stands.
      if (known < 0 || !newFiles![at]) continue
      files.value.splice(known, 1)
      assets.push(newFiles![at])
    }
    for (const [at, link] of sent.links.entries()) {
      // A link edited since then matches no longer: it stays among the new links, and its stored
      // older form isn't taken over. Of two equal links, each round removes one.
      const known = links.findIndex(({ name, url }) => name === link.name && url === link.url)
      if (known < 0 || !newLinks![at]) continue
      links.splice(known, 1)
      assets.push(newLinks![at])
    }
  }

  async function copy({ id: submission_id, name }: PortfolioAssignmentSource) {
    // The copy is added to the assets, so it needs a free place like any other item.
    if (count.value >= MOST_ASSETS) return
    const { member } = form.value!
    work.begin('copy', name)
    await record.run(
      () => api.copyAssignment(code, { member_id: member!.id, work_id: id, submission_id }),
      (asset) => {
        // Read again after the request, since the form may have been filled anew while it ran.
        const { assets } = form.value!
        // An asset that is already listed isn't added twice if the same submission returns the
        // same id.
        if (!assets.some((one) => one.id === asset.id)) assets.push(asset)
      },
    )
    work.end()
  }

  // Replaces the form with the stored work and its current revision, giving up local edits. The
  // options from the first load are used again. If reading fails, begin isn't reached and the form
  // stays as it was.
  async function readLatest() {
    work.begin('reload')
    await record.run(readWork, (stored) => begin({ options: options.value!, stored }))
    work.end()
  }
}
