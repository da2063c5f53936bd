const COLORS: Record<string, 'success' | 'warning'> = { 재직: 'success', 근무중: 'success', 휴직: 'warning' }
export const statusBadgeColor = (status?: string) => COLORS[status ?? ''] ?? 'neutral'
