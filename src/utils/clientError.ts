/** An error that the client raised itself: its Korean sentence may be shown as it stands. */
export class ClientError extends Error {
  override name = 'ClientError'
}
