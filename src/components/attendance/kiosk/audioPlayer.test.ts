import { expect, it, vi } from 'vitest'
import { attendanceSoundFiles, createAudioPlayer } from './audioPlayer'

function silentDevice() {
  const started: string[] = []
  const sources: (EventTarget & { buffer?: string })[] = []
  const context = {
    state: 'suspended',
    destination: {},
    resume: vi.fn(async () => void (context.state = 'running')),
    close: vi.fn(async () => {}),
    decodeAudioData: async (bytes: ArrayBuffer) => new TextDecoder().decode(bytes),
    createBufferSource() {
      const source = Object.assign(new EventTarget(), {
        buffer: '',
        connect() {},
        disconnect() {},
        start: () => started.push(source.buffer),
        stop: () => source.dispatchEvent(new Event('ended')),
      })
      sources.push(source)
      return source
    },
  }
  const fetchFile = vi.fn(async (address: string) => new Response(address))
  const player = createAudioPlayer({ contextFactory: () => context as unknown as AudioContext, fetchFile })
  return { player, context, fetchFile, started, sources }
}

it('plays only the newest sound, and reports when it has ended', async () => {
  const { player, started, sources, fetchFile } = silentDevice()
  const ended = vi.fn()
  expect(await Promise.all([player.play('a', ended), player.play('b', ended)])).toEqual([false, true])
  expect(started).toEqual(['b'])
  sources[0]!.dispatchEvent(new Event('ended'))
  expect(ended).toHaveBeenCalledOnce()
  await player.play('a', ended)
  player.stop()
  expect(ended).toHaveBeenCalledOnce()
  expect(fetchFile).toHaveBeenCalledTimes(2)
})

it('loads a sound again after a failure', async () => {
  const { player, fetchFile, started } = silentDevice()
  fetchFile.mockResolvedValueOnce(new Response('', { status: 404 }))
  await expect(player.play('a')).rejects.toThrow('Sound load failed')
  expect([await player.play('a'), started]).toEqual([true, ['a']])
})

it('is silent once disposed', async () => {
  const { player, context } = silentDevice()
  const late = player.play('a')
  player.dispose()
  expect(await late).toBe(false)
  await expect(player.play('a')).rejects.toThrow('Audio player disposed')
  await player.prepare(['a'])
  expect(context.close).toHaveBeenCalledOnce()
})

it.each([
  ['bell', 'bell-success.wav'],
  ['classic', '/success.wav'],
  ['loud', '/success.wav'],
])('finds the sounds of the preset %s', (preset, file) => {
  expect(attendanceSoundFiles(preset).success).toContain(file)
})
