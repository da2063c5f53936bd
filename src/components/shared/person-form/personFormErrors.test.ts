import { expect, it } from 'vitest'
import { ClientError } from '@/utils/clientError'
import { personErrorText } from './personFormErrors'

it('names the button of the form when a photo upload asks for another attempt', async () => {
  const failure = new ClientError('연결이 불안정합니다. 제출을 다시 누르면 이어서 올립니다.')
  expect(await personErrorText(failure, {}, '')).toBe(
    '연결이 불안정합니다. 저장을 다시 누르면 이어서 올립니다.',
  )
})
