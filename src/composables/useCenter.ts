import { useRoute } from 'vue-router'

/**
 * The code of the centre on screen; empty outside of centres. The frame builds the pages of every centre anew, so that
 * nothing below it ever sees the code change.
 */
export const useCenter = () => String(useRoute().params.code ?? '')
