import { table } from '../core/store'

export const enrollments = table<{ id: number; user: number; token: string }>('biometric enrollments')
