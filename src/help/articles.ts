/** One built-in help article. */
export interface HelpArticle {
  id: string
  /** The screens that it explains. */
  routeNames: string[]
  summary: string
  steps: { title: string; text: string; links?: { label: string; url: string }[] }[]
  /** Pictures, each shown after one of the steps; the first step is 1. */
  images: { src: string; alt: string; caption: string; afterStep: number }[]
}
/** Earlier articles win where several explain a screen. */
export const helpArticles: HelpArticle[] = [
  {
    id: 'core-popbill-signup',
    routeNames: [],
    summary: '일반회원으로 가입한 계정은 오르베나와 연동할 수 없습니다.',
    steps: [
      { title: '가입 유형 선택', text: '가입 유형에서 ‘연동회원’을 선택하세요.' },
      {
        title: '링크아이디 확인',
        text: '링크아이디에 오르베나의 아이디가 입력되어 있는지 확인하세요. 비어 있으면 고객지원에 문의해 주세요.',
      },
    ],
    images: [
      {
        src: '/help/popbill-signup-type.png',
        alt: '연동회원이 선택된 가입 유형',
        caption: '연동회원으로 가입합니다.',
        afterStep: 1,
      },
      {
        src: '/help/popbill-signup-link-id.png',
        alt: '링크아이디 입력란',
        caption: '링크아이디를 확인합니다.',
        afterStep: 2,
      },
    ],
  },
]

export const findHelpArticle = (id: unknown) => helpArticles.find((article) => article.id === id)
export const findHelpArticleByRoute = (routeName: unknown) =>
  helpArticles.find(({ routeNames }) => routeNames.includes(String(routeName ?? '')))
