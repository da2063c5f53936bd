/** Formats that workbooks only refer to by number, as Korean spreadsheet programs show them. */
const BUILT_IN: Record<number, string> = {
  0: 'General',
  1: '0',
  2: '0.00',
  3: '#,##0',
  4: '#,##0.00',
  5: '"₩"#,##0;-"₩"#,##0',
  6: '"₩"#,##0;-"₩"#,##0',
  7: '"₩"#,##0.00;-"₩"#,##0.00',
  8: '"₩"#,##0.00;-"₩"#,##0.00',
  9: '0%',
  10: '0.00%',
  11: '0.00E+00',
  12: '# ?/?',
  13: '# ??/??',
  14: 'yyyy-mm-dd',
  15: 'd-mmm-yy',
  16: 'd-mmm',
  17: 'mmm-yy',
  18: 'h:mm AM/PM',
  19: 'h:mm:ss AM/PM',
  20: 'h:mm',
  21: 'h:mm:ss',
  22: 'yyyy-mm-dd h:mm',
  27: 'yyyy"年" mm"月" dd"日"',
  28: 'mm-dd',
  29: 'mm-dd',
  30: 'mm-dd-yy',
  31: 'yyyy"년" mm"월" dd"일"',
  32: 'h"시" mm"분"',
  33: 'h"시" mm"분" ss"초"',
  34: 'yyyy-mm-dd',
  35: 'yyyy-mm-dd',
  36: 'yyyy"年" mm"月" dd"日"',
  37: '#,##0;-#,##0',
  38: '#,##0;-#,##0',
  39: '#,##0.00;-#,##0.00',
  40: '#,##0.00;-#,##0.00',
  41: '#,##0',
  42: '"₩"#,##0',
  43: '#,##0.00',
  44: '"₩"#,##0.00',
  45: 'mm:ss',
  46: '[h]:mm:ss',
  47: 'mm:ss.0',
  48: '##0.0E+0',
  49: '@',
  50: 'yyyy"年" mm"月" dd"日"',
  51: 'mm-dd',
  52: 'yyyy-mm-dd',
  53: 'yyyy-mm-dd',
  54: 'mm-dd',
  55: 'yyyy-mm-dd',
  56: 'yyyy-mm-dd',
  57: 'yyyy"年" mm"月" dd"日"',
  58: 'mm-dd',
}

export const builtInFormat = (id: number) => BUILT_IN[id] ?? 'General'

/**
 * Parts that don't tell whether a format is a date: quoted and escaped characters, fillers, and brackets other than those of
 * elapsed time.
 */
const LITERALS = /"[^"]*"?|\\.|_.|\*.|\[(?![hms]+\])[^\]]*\]|general/gi
/** Whether a format shows hours, minutes or seconds that continue past a day. */
export const isElapsedTime = (format: string) => /\[[hms]+\]/i.test(format.replace(LITERALS, ''))
const known = new Map<string, boolean>()

export function isDateFormat(format: string) {
  let isDate = known.get(format)
  if (isDate === undefined) {
    const [positive] = format.replace(LITERALS, '').split(';')
    known.set(format, (isDate = /[ymdhs]|aaa/i.test(positive!)))
  }
  return isDate
}
