import { computed, onScopeDispose, ref, shallowRef, watch } from 'vue'
import { useRoute, useRouter } from 'vue-router'
import { certificatesApi as api, certificatesErrorText } from './api'
import { toNewIssueData, contentOfTemplate, freshIssueData } from './issueData'
import type { CertificateIssueData, CertificateOptions, CertificateTemplate, Id } from './records'

/** Initial data of the wizard and the query that describes it. */
export interface IssueLaunch {
  data: CertificateIssueData
  /** Id of the certificate that is copied or corrected. */
  source: string
  correct: boolean
  template: string
}
const LOST_TEMPLATE = '양식을 불러오지 못했습니다. 발급할 내용을 확인해 주세요.'

/** Converts between the page's address and the data that the wizard starts with. */
export function useIssueLaunch(
  code: string,
  page: {
    options: () => CertificateOptions | undefined
    templates: () => CertificateTemplate[]
    mayIssue: () => boolean
  },
) {
  const route = useRoute()
  const router = useRouter()
  const launch = shallowRef<IssueLaunch>()
  const isPreparing = ref(false)
  const message = ref('')
  let latest = 0
  onScopeDispose(() => latest++)

  const queryValue = (name: string) => [route.query[name]].flat()[0] ?? ''
  const isIssuing = computed(() => route.name === 'CertificateIssue')
  const asked = computed(() => ({
    source: queryValue('source'),
    template: queryValue('template'),
    correct: queryValue('correct') === '1',
  }))
  const isReady = computed(() => {
    const { source, template, correct } = asked.value
    const made = launch.value
    if (source) return made?.source === source && made.correct === correct
    return !template || made?.template === template
  })
  watch([isIssuing, () => JSON.stringify(asked.value), () => !!page.options()], prepare, { immediate: true })

  return {
    launch,
    message,
    isIssuing,
    isPreparing,
    isReady,
    prepare,
    toIssue,
    toHistory,
    startWithIssue,
    startWithTemplate,
  }

  /** Returns a link to another certificate page. It keeps the member and lesson in the current address's query. */
  function placeOf(name: string, more: Record<string, string> = {}) {
    const { tab: _tab, source: _source, correct: _correct, template: _template, ...query } = route.query
    return { name, params: { code }, query: { ...query, ...more } }
  }
  function toIssue() {
    return placeOf('CertificateIssue')
  }
  function toHistory() {
    return placeOf('Certificates', { tab: 'history' })
  }

  async function prepare() {
    const mine = ++latest
    isPreparing.value = false
    message.value = ''
    if (!isIssuing.value || !page.options() || !page.mayIssue()) return
    const { source, template, correct } = asked.value
    if (!source && !template) return void (launch.value = undefined)
    if (isReady.value) return
    if (!source) return prepareTemplate(template)
    isPreparing.value = true
    try {
      const data = await api.copy(code, source)
      if (mine === latest) launch.value = launchOf(toNewIssueData(data, source, correct), { source, correct })
    } catch (cause) {
      const text = await certificatesErrorText(cause)
      if (mine === latest) message.value = text
    } finally {
      if (mine === latest) isPreparing.value = false
    }
  }

  function prepareTemplate(id: string) {
    const template = page.templates().find((one) => String(one.id) === id)
    if (template) launch.value = launchOf(dataOf(template), { template: id })
    else message.value = LOST_TEMPLATE
  }

  function dataOf(template: CertificateTemplate): CertificateIssueData {
    const options = page.options()!
    return {
      ...freshIssueData(options),
      ...contentOfTemplate(template, options),
      ...(template.is_builtin && { template_id: null }),
    }
  }

  async function startWithIssue(data: CertificateIssueData, { id, correct }: { id: Id; correct: boolean }) {
    const source = String(id)
    launch.value = launchOf(data, { source, correct })
    await router.push(placeOf('CertificateIssue', { source, ...(correct && { correct: '1' }) }))
  }
  async function startWithTemplate(template: CertificateTemplate) {
    const id = String(template.id)
    launch.value = launchOf(dataOf(template), { template: id })
    await router.push(placeOf('CertificateIssue', { template: id }))
  }
}

const launchOf = (data: CertificateIssueData, from: Partial<IssueLaunch>): IssueLaunch => ({
  source: '',
  correct: false,
  template: '',
  ...from,
  data,
})
