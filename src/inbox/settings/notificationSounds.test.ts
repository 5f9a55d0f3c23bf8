import { expect, test } from 'vitest';
import { availableSoundFiles, defaultSound } from './notificationSounds';

const rate = 16_000;
const files = availableSoundFiles.map(({ value }) => value).filter(value => value !== defaultSound);

async function load(file: string): Promise<Float32Array> {
  const response = await fetch(`/sounds/${file}`);
  const sound = await new OfflineAudioContext(1, 1, rate).decodeAudioData(await response.arrayBuffer());
  return sound.getChannelData(0);
}

/** How strong each of 24 pitches is in each twentieth of a second: what a phone's small speaker brings across. */
function heard(samples: Float32Array): number[][] {
  const pitches = Array.from({ length: 24 }, (_, index) => 500 * 10 ** (index / 24));
  const length = rate / 20;
  return Array.from({ length: 40 }, (_, slice) => {
    const part = samples.subarray(slice * length, (slice + 1) * length);
    return pitches.map(pitch => {
      let [sine, cosine] = [0, 0];
      for (const [index, sample] of part.entries()) {
        const angle = (2 * Math.PI * pitch * index) / rate;
        sine += sample * Math.sin(angle);
        cosine += sample * Math.cos(angle);
      }
      return Math.hypot(sine, cosine) / length;
    });
  });
}

function likeness(one: number[], other: number[]): number {
  const product = (a: number[], b: number[]) =>
    a.reduce((sum, value, index) => sum + value * (b[index] ?? 0), 0);
  return product(one, other) / Math.sqrt(product(one, one) * product(other, other));
}

test('any sound may announce a critical result: each is in the package, loud, and unlike the others', async () => {
  expect(files).toHaveLength(16);
  const sounds = await Promise.all(files.map(async file => ({ file, samples: await load(file) })));
  for (const { file, samples } of sounds) {
    expect(samples.length / rate, file).toBeGreaterThan(1);
    expect(samples.length / rate, file).toBeLessThan(2);
    const loudness = Math.sqrt(samples.reduce((sum, value) => sum + value ** 2, 0) / samples.length);
    expect(loudness, file).toBeGreaterThan(0.25);
  }
  const known = sounds.map(({ file, samples }) => ({ file, heard: heard(samples).flat() }));
  const alike = known.flatMap((one, index) =>
    known
      .slice(index + 1)
      .map(other => ({ pair: [one.file, other.file], is: likeness(one.heard, other.heard) })),
  );
  expect(alike.filter(({ is }) => is > 0.6)).toEqual([]);
});
