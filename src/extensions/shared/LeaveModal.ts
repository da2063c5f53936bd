/** The question before unsaved work is left, for screens that keep their own open state. */
export { default } from '@/components/common/UnsavedChangesDialog.vue'
