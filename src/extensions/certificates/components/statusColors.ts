/*
 * Maps a certificate's status to a colour; statuses not listed have none.
 */
import type { CertificateStatus } from '../records'

export const STATUS_COLORS: Partial<Record<CertificateStatus, 'success' | 'error' | 'warning'>> = {
  issued: 'success',
  failed: 'error',
  cancelled: 'error',
  corrected: 'warning',
}
