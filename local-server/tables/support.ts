import type { SupportInquiry } from '../../src/api/support'
import { table } from '../core/store'

/** Inquiries that people have sent to the service's support. */
export const supportInquiries = table<SupportInquiry & { id: number }>('support inquiries')
