import { attendanceSoundPresets } from './attendancePreferences'

export * from './attendancePreferences'

const fileOf = (name: string) => `${import.meta.env.BASE_URL}sounds/${name}.wav`

/** Returns the URLs of a preset's two sounds, for success and error. */
export function attendanceSoundFiles(preset: string) {
  const isNamed = preset !== 'classic' && attendanceSoundPresets.some(({ id }) => id === preset)
  const prefix = isNamed ? `${preset}-` : ''
  return { success: fileOf(`${prefix}success`), error: fileOf(`${prefix}error`) }
}

interface AudioPlayerOptions {
  contextFactory?: () => AudioContext
  fetchFile?: (address: string) => Promise<Response>
}

/** Plays one short sound at a time. A new one stops the previous one. */
export function createAudioPlayer({
  contextFactory = () => new AudioContext(),
  fetchFile = (address) => fetch(address),
}: AudioPlayerOptions = {}) {
  let context: AudioContext | undefined
  let isDisposed = false
  let current: AudioBufferSourceNode | undefined
  /** Increases with each new sound. A sound that is still loading is then not played. */
  let turn = 0
  const sounds = new Map<string, Promise<AudioBuffer>>()
  return { unlock, play, stop, prepare, dispose }

  function output() {
    if (isDisposed) throw new Error('Audio player disposed')
    return (context ??= contextFactory())
  }

  /** Enables sound. Browsers allow it only after a click or key press. */
  async function unlock() {
    const { state } = output()
    if (state !== 'running') await output().resume()
  }

  function load(address: string) {
    let sound = sounds.get(address)
    if (!sound) {
      sound = read(address)
      sounds.set(address, sound)
      sound.catch(() => sounds.delete(address))
    }
    return sound
  }

  async function read(address: string) {
    const answer = await fetchFile(address)
    if (!answer.ok) throw new Error('Sound load failed')
    return output().decodeAudioData(await answer.arrayBuffer())
  }

  /** Returns whether the sound has started. */
  async function play(address: string, ended?: () => void) {
    stop()
    const own = turn
    const isOvertaken = () => isDisposed || turn !== own
    await unlock()
    const buffer = await load(address).catch((error) => {
      if (!isOvertaken()) throw error
    })
    if (!buffer || isOvertaken()) return false
    const source = output().createBufferSource()
    source.buffer = buffer
    source.connect(output().destination)
    source.addEventListener('ended', () => {
      source.disconnect()
      if (current !== source) return
      current = undefined
      ended?.()
    })
    current = source
    source.start()
    return true
  }

  function stop() {
    turn++
    const stopped = current
    current = undefined
    stopped?.stop()
    stopped?.disconnect()
  }

  async function prepare(addresses: string[]) {
    await Promise.allSettled(addresses.map(load))
  }

  function dispose() {
    stop()
    isDisposed = true
    sounds.clear()
    context?.close().catch(() => {})
  }
}
