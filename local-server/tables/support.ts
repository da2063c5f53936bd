import type { SupportInquiry } from '../../src/api/support'
import { table } from '../core/store'

export const supportInquiries = table<SupportInquiry & { id: number }>('support inquiries')
