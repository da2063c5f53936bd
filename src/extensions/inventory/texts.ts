export { BLOCKED, FAILED } from '../shared/texts'
