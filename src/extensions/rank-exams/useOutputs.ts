import { useToolFile } from '../shared/useToolFile'
import { usePdfWindow } from '../shared/usePdfWindow'
import { rankExamsApi as api, type ExportBody } from './api'

/** Lists, result sheets and certificates that the server makes: PDFs open in a window to be printed, all else is saved. */
export function useOutputs(code: string, exam: () => number, chosen: () => number[]) {
  const file = useToolFile()
  const pdf = usePdfWindow()
  return { ...file, print }

  async function print(mode: ExportBody['mode'], format: ExportBody['format']) {
    if (file.busy.value) return
    const isPdf = format === 'pdf'
    const ids = chosen()
    if (isPdf) pdf.open()
    const make = () => api.export(code, exam(), { mode, format, ...(ids.length && { ids }) })
    await file.save(make, `심사_${mode}.${format}`, isPdf ? pdf.show : undefined)
    pdf.close()
  }
}
