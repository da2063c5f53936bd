// Writes the sounds of the check-in kiosk into public/sounds: node scripts/kiosk-sounds.mjs
import { mkdirSync, writeFileSync } from 'node:fs'

const RATE = 22_050
const { sin, PI, exp, min, sign } = Math
const wave = (frequency, time) => sin(2 * PI * frequency * time)

/** Each voice returns the amplitude of a note at `t` seconds after its start. `length` is the note's duration. */
const voices = {
  plain: (f, t, length) =>
    (wave(f, t) + 0.25 * wave(2 * f, t)) * min(1, t / 0.008) * min(1, (length - t) / 0.06) * 0.5,
  // The partials of a struck bell are no multiples of each other.
  bell: (f, t) =>
    [1, 2.76, 5.4].reduce(
      (sum, partial, i) => sum + wave(f * partial, t) * exp(-t * (6 + 7 * i)) * 0.5 ** i,
      0,
    ) *
    min(1, t / 0.003) *
    0.5,
  soft: (f, t, length) => wave(f, t) * sin((PI * t) / length) ** 2 * 0.6,
  digital: (f, t, length) => sign(wave(f, t)) * min(1, t / 0.002, (length - t) / 0.004) * 0.25,
}

/** Notes: when they begin, how long they last (seconds), and their pitch (hertz). */
const sounds = {
  success: ['plain', [0, 0.13, 659], [0.12, 0.28, 988]],
  error: ['plain', [0, 0.16, 247], [0.2, 0.24, 196]],
  'bell-success': ['bell', [0, 0.7, 1047], [0.14, 0.7, 1568]],
  'bell-error': ['bell', [0, 0.5, 523], [0.2, 0.6, 415]],
  'soft-success': ['soft', [0, 0.3, 440], [0.18, 0.42, 587]],
  'soft-error': ['soft', [0, 0.32, 294], [0.22, 0.42, 233]],
  'digital-success': ['digital', [0, 0.06, 1319], [0.09, 0.1, 1760]],
  'digital-error': ['digital', [0, 0.09, 330], [0.14, 0.09, 330], [0.28, 0.14, 262]],
}

function write(name, voice, notes) {
  const end = Math.max(...notes.map(([start, length]) => start + length))
  const samples = Int16Array.from({ length: end * RATE }, (_, index) => {
    const time = index / RATE
    const loudness = notes.reduce((sum, [start, length, pitch]) => {
      const own = time - start
      return own >= 0 && own < length ? sum + voices[voice](pitch, own, length) : sum
    }, 0)
    return Math.max(-1, min(1, loudness)) * 32_767
  })
  const header = Buffer.alloc(44)
  header.write('RIFF', 0)
  header.writeUInt32LE(36 + samples.byteLength, 4)
  header.write('WAVEfmt ', 8)
  header.writeUInt32LE(16, 16)
  header.writeUInt16LE(1, 20) // uncompressed
  header.writeUInt16LE(1, 22) // one channel
  header.writeUInt32LE(RATE, 24)
  header.writeUInt32LE(RATE * 2, 28)
  header.writeUInt16LE(2, 32)
  header.writeUInt16LE(16, 34)
  header.write('data', 36)
  header.writeUInt32LE(samples.byteLength, 40)
  writeFileSync(new URL(`${name}.wav`, folder), Buffer.concat([header, Buffer.from(samples.buffer)]))
}

const folder = new URL('../public/sounds/', import.meta.url)
mkdirSync(folder, { recursive: true })
for (const [name, [voice, ...notes]] of Object.entries(sounds)) write(name, voice, notes)
