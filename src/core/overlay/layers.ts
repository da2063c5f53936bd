/** The stacking order of everything that floats, lowest first. */
const layer = (base: number) =>
  Object.freeze({ overlay: base, content: base + 10, dropdown: base + 20, popover: base + 30 })

export const Z_INDEX = Object.freeze({
  page: Object.freeze({ sticky: 1000, dropdown: 1010, popover: 1020 }),
  modal: layer(12000),
  confirm: layer(13000),
  loading: layer(14000),
  tooltip: 13999,
  toast: 15000,
})

export const Z_INDEX_LAYERS = Object.freeze({
  pageSticky: Z_INDEX.page.sticky,
  pageDropdown: Z_INDEX.page.dropdown,
  pagePopover: Z_INDEX.page.popover,
  modalOverlay: Z_INDEX.modal.overlay,
  modalContent: Z_INDEX.modal.content,
  modalDropdown: Z_INDEX.modal.dropdown,
  modalPopover: Z_INDEX.modal.popover,
  confirmOverlay: Z_INDEX.confirm.overlay,
  confirmContent: Z_INDEX.confirm.content,
  confirmDropdown: Z_INDEX.confirm.dropdown,
  confirmPopover: Z_INDEX.confirm.popover,
  loadingOverlay: Z_INDEX.loading.overlay,
  loadingContent: Z_INDEX.loading.content,
  loadingDropdown: Z_INDEX.loading.dropdown,
  loadingPopover: Z_INDEX.loading.popover,
  tooltip: Z_INDEX.tooltip,
  toast: Z_INDEX.toast,
})
