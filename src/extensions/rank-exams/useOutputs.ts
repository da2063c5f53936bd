import { useToolFile } from '../shared/useToolFile'
import { usePdfWindow } from '../shared/usePdfWindow'
import { rankExamsApi as api, type ExportBody } from './api'

/** Lists, result sheets and certificates created by the server. PDFs open in a window for printing; other files are saved. */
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
