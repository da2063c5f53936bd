/** The printed borders, as on paper whatever the skin. */
export const DESIGN_BORDERS = {
  classic: '5px double #b38a37',
  modern: '3px solid #243b65',
  minimal: '1px solid #777',
}
