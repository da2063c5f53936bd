import usual from '../../playwright.config'

/** The browser of the journeys; what a measure tells stands in its output. */
export default { ...usual, testDir: '.', testMatch: '*.measure.ts', timeout: 3_600_000, reporter: 'list' }
