import { expect, it } from 'vitest'
import { enterPhoneApp } from '../../tests/phoneApp'
import { saveFile } from './download'

it('replaces no file in the phone’s documents', async () => {
  const documents = enterPhoneApp('성적.pdf', '성적 (1).pdf', '명단')
  const saved = []
  for (const name of ['성적.pdf', '명단', '4.5 성적.pdf']) saved.push(await saveFile(new Blob(['x']), name))
  expect(saved).toEqual(['성적 (2).pdf', '명단 (1)', '4.5 성적.pdf'])
  expect(documents.slice(3)).toEqual(saved)
})
