import { computed } from 'vue'
import type { ToolbarEntry, ToolbarEntryGroup } from './menuTask'
import { pageSizeLabel, sortLabel } from './tableLabels'
import type { TableToolbarProps } from './toolbarContract'

export type ToolbarTask =
  | 'toggle-all'
  | 'toggle-sort-menu'
  | 'toggle-mobile-details'
  | 'click-column-setting-from-more'
  | 'click-excel-from-more'

/** Returns the entries of the "more" menu, and the texts that the toolbar shares with it. */
export function useToolbarEntries(
  props: Readonly<TableToolbarProps>,
  ask: (task: ToolbarTask) => void,
  openPageSize: () => void,
) {
  const sortText = computed(() =>
    sortLabel(
      props.sortOption ?? props.initialSortOption ?? '',
      props.sortableColumns ?? [],
      props.defaultSortLabel ?? '',
    ),
  )
  const pageSizeText = computed(() => pageSizeLabel(props.localRowsPerPage))
  const selectAllIcon = computed(() => {
    if (props.allSelected) return 'i-lucide-square-check'
    return props.selectedCount ? 'i-lucide-square-minus' : 'i-lucide-square'
  })
  const tasks = computed(() => [...(props.menuActions ?? []), ...offered([exportEntry()])])
  const wideTasks = computed(() => tasks.value.filter(({ mobileOnly }) => !mobileOnly))
  const phoneGroups = computed<ToolbarEntryGroup[]>(() =>
    [
      { entries: offered([selectAllEntry()]) },
      { label: '업무', entries: tasks.value },
      { label: '보기 설정', entries: offered(viewEntries()) },
    ].filter(({ entries }) => entries.length),
  )
  return { sortText, pageSizeText, wideTasks, phoneGroups }

  function exportEntry() {
    return (
      !props.hideExcelDownload && {
        label: '엑셀 다운로드',
        actionIcon: 'i-lucide-file-down',
        disabled: props.exportBusy,
        onSelect: () => ask('click-excel-from-more'),
      }
    )
  }
  /** Entry that selects the whole page. Hidden while rows are selected: the selection's own menu contains it then. */
  function selectAllEntry() {
    return (
      props.selectable &&
      !props.selectedCount && {
        label: props.allSelected ? '이 페이지 선택 해제' : '이 페이지 전체 선택',
        ariaLabel: '현재 페이지 전체 선택/해제',
        actionIcon: selectAllIcon.value,
        pressed: props.allSelected,
        onSelect: () => ask('toggle-all'),
      }
    )
  }
  function viewEntries() {
    return [
      props.showSortButton && {
        label: '정렬',
        actionIcon: 'i-lucide-arrow-up-down',
        value: sortText.value,
        onSelect: () => ask('toggle-sort-menu'),
      },
      {
        label: '표시 개수',
        actionIcon: 'i-lucide-list',
        value: pageSizeText.value,
        onSelect: openPageSize,
      },
      props.showMobileDetailToggle && {
        label: props.mobileDetailsVisible ? '핵심 정보만 보기' : '상세 정보 보기',
        actionIcon: 'i-lucide-list',
        pressed: props.mobileDetailsVisible,
        onSelect: () => ask('toggle-mobile-details'),
      },
      props.showColumnSettingButton && {
        label: '표시 설정',
        actionIcon: 'i-lucide-columns-3',
        onSelect: () => ask('click-column-setting-from-more'),
      },
    ]
  }
}

const offered = (entries: (ToolbarEntry | false | undefined)[]) => entries.filter((entry) => !!entry)
