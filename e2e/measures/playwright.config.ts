import usual from '../../playwright.config'

/** The settings of the browser tests. The results of a measurement are in its output. */
export default { ...usual, testDir: '.', testMatch: '*.measure.ts', timeout: 3_600_000, reporter: 'list' }
