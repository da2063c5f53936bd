/** Borders as printed. The colours don't depend on the app's theme. */
export const DESIGN_BORDERS = {
  classic: '5px double #b38a37',
  modern: '3px solid #243b65',
  minimal: '1px solid #777',
}
