import { ClientError } from '@/utils/clientError'
import { answerDetail } from '@/utils/answerFields'

/** The server's sentence about the request, else one of the client's own; never the text of a broken connection. */
export const failureDetail = (error: unknown, fallback: string) =>
  answerDetail(error) || (error instanceof ClientError && error.message) || fallback
