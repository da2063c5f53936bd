import type { SupportInquiry } from '../../src/api/support'
import { table } from '../core/store'

/** What people have written to the service's support. */
export const supportInquiries = table<SupportInquiry & { id: number }>('support inquiries')
