/** What stands in a list while quick edit is on; it brings calendars and choice lists, and comes when quick edit begins. */
export { default as ListQuickEdit } from './ListQuickEdit.vue'
export { default as ListQuickEditCell } from './ListQuickEditCell.vue'
