/** The components of quick edit, which need calendars and selects. They load when quick edit begins. */
export { default as ListQuickEdit } from './ListQuickEdit.vue'
export { default as ListQuickEditCell } from './ListQuickEditCell.vue'
