export { AppIcon as TableIcon } from '@/core/icons'
