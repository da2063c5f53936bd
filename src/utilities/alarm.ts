/**
 * Schedules short 880 Hz tones on one audio context, which `prepare` creates or resumes and the
 * other functions share. `prepare` must have finished before `play`, which throws rather than
 * waits. After `dispose` both refuse for good.
 */
type AudioSource = () => (new () => AudioContext) | undefined

const systemAudio: AudioSource = () =>
  globalThis.AudioContext ??
  (globalThis as { webkitAudioContext?: new () => AudioContext }).webkitAudioContext

const BEEPS = [0, 0.45, 0.9]

/** Plays three short beeps. Browsers allow sound only after a user's action: call `prepare` in its handler. */
export function createAlarm(audioClass: AudioSource = systemAudio) {
  let context: AudioContext | undefined
  let isClosed = false
  // Holds the scheduled beeps too, so that `stop` can silence those still to come.
  const sounding = new Set<{ oscillator: OscillatorNode; gain: GainNode }>()

  return { prepare, play, stop, dispose }

  async function prepare() {
    if (isClosed) throw new Error('closed')
    if (!context || context.state === 'closed') {
      const Audio = audioClass()
      if (!Audio) throw new Error('unsupported')
      context = new Audio()
    }
    if (context.state !== 'running') await context.resume()
    // Checked again because `dispose` may have run during the wait.
    if (isClosed || context.state !== 'running') throw new Error('unavailable')
  }

  function play() {
    if (isClosed || context?.state !== 'running') throw new Error('unavailable')
    // A second call replaces the beeps of the first instead of overlapping them.
    stop()
    for (const delay of BEEPS) beep(context, context.currentTime + delay)
  }

  function beep(audio: AudioContext, time: number) {
    const oscillator = audio.createOscillator()
    const gain = audio.createGain()
    const sound = { oscillator, gain }
    oscillator.type = 'sine'
    oscillator.frequency.value = 880
    gain.gain.setValueAtTime(0, time)
    // Rising and fading gradually avoids clicks. The tone is silent at 0.3 s, just before the
    // oscillator stops at 0.32 s.
    gain.gain.linearRampToValueAtTime(0.18, time + 0.02)
    gain.gain.linearRampToValueAtTime(0, time + 0.3)
    oscillator.connect(gain).connect(audio.destination)
    // Also fires after `stop` has released the sound; releasing it twice does no harm.
    oscillator.onended = () => release(sound)
    oscillator.start(time)
    oscillator.stop(time + 0.32)
    sounding.add(sound)
  }

  function release(sound: { oscillator: OscillatorNode; gain: GainNode }) {
    sound.oscillator.disconnect()
    sound.gain.disconnect()
    sounding.delete(sound)
  }

  function stop() {
    for (const sound of sounding) {
      try {
        sound.oscillator.stop()
      } catch {
        // The sound had not started or has already ended.
      }
      release(sound)
    }
  }

  function dispose() {
    isClosed = true
    stop()
    context?.close().catch(() => {})
  }
}
