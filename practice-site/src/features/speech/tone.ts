const SAMPLES_PER_SECOND = 16_000;
const SECONDS = 0.6;
const HEADER_BYTES = 44;

/** A WAV file of one short tone that swells and fades, so that it does not click. */
export function toneWav(hertz: number): Buffer {
  const count = SAMPLES_PER_SECOND * SECONDS;
  const wav = Buffer.alloc(HEADER_BYTES + count * 2);
  wav.write('RIFF', 0);
  wav.writeUInt32LE(wav.length - 8, 4);
  wav.write('WAVEfmt ', 8);
  // The format: 16 bytes long, plain samples, one channel, two bytes and 16 bits to a sample.
  wav.writeUInt32LE(16, 16);
  wav.writeUInt16LE(1, 20);
  wav.writeUInt16LE(1, 22);
  wav.writeUInt32LE(SAMPLES_PER_SECOND, 24);
  wav.writeUInt32LE(SAMPLES_PER_SECOND * 2, 28);
  wav.writeUInt16LE(2, 32);
  wav.writeUInt16LE(16, 34);
  wav.write('data', 36);
  wav.writeUInt32LE(count * 2, 40);

  for (let at = 0; at < count; at += 1) {
    const loudness = 6000 * Math.sin((Math.PI * at) / count);
    const sample = loudness * Math.sin((2 * Math.PI * hertz * at) / SAMPLES_PER_SECOND);
    wav.writeInt16LE(Math.round(sample), HEADER_BYTES + at * 2);
  }
  return wav;
}
