/*
 * Answers PDF requests in a worker: an inspect request gets a page count, and any other request
 * gets progress messages followed by one result or one error.
 */
import { ClientError } from '@/utils/clientError'
import { buildOrganizedPdf, inspectPdf } from './engine'
import type { PdfWorkerReply, PdfWorkerRequest } from './messages'

const answer = (reply: PdfWorkerReply, transfer: Transferable[] = []) => self.postMessage(reply, { transfer })

self.onmessage = async ({ data }: MessageEvent<PdfWorkerRequest>) => {
  try {
    if (data.type === 'inspect') {
      const document = await inspectPdf(data.bytes)
      return answer({ result: { count: document.getPageCount() } })
    }
    const result = await buildOrganizedPdf(data.sources, data.pages, (progress) => answer({ progress }))
    // Transfers the buffer instead of copying it, so `result` can't be read here afterwards.
    answer({ result }, [result.buffer])
  } catch (cause) {
    answer({
      error:
        cause instanceof ClientError
          ? cause.message
          : 'PDF를 처리하지 못했습니다. 다른 파일을 선택하거나 다시 시도해 주세요.',
    })
  }
}
