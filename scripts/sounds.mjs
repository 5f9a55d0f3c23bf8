// Makes the sounds of notifications: `node scripts/sounds.mjs` writes them to public/sounds/. Any of them may announce a
// critical result. So each lasts a second or more, is as loud as the file allows, has strong overtones, which small
// speakers play best, and differs from the others in its rhythm, its melody or its kind of tone.
import { mkdirSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { root } from './prepare.mjs';

/** Samples a second. */
const rate = 16_000;
/** It is reckoned with so many times as many. */
const fine = 4;

/**
 * `partials`: multiples of the pitch, each with its strength. `ring`: seconds in which a struck tone fades to a third;
 * without it the tone holds. `wobble`: how often a second the pitch sways, and by what part of it.
 * @typedef {{ partials: Record<number, number>, ring?: number, wobble?: [speed: number, depth: number] }} Timbre
 */
/**
 * In Hz; a tone glides from the first to the second.
 * @typedef {number | [from: number, to: number]} Pitch
 */
/**
 * It begins `at` so many seconds.
 * @typedef {{ at: number, lasts: number, pitch: Pitch, timbre: Timbre }} Tone
 */

/** @type {Timbre} */
const beep = { partials: { 1: 1, 3: 0.5 } };
/** @type {Timbre} */
const buzz = { partials: { 1: 1, 2: 0.7, 3: 0.5, 4: 0.4, 5: 0.3 } };
/** @type {Timbre} */
const siren = { partials: { 1: 1, 2: 0.5, 3: 0.4 }, wobble: [16, 0.06] };
/** @type {Timbre} */
const horn = { partials: { 1: 0.8, 2: 1, 3: 0.8, 4: 0.6, 5: 0.4, 6: 0.3 }, ring: 0.5 };
/** @type {Timbre} */
const harp = { partials: { 1: 1, 2: 0.6, 3: 0.3 }, ring: 0.22 };
/** @type {Timbre} */
const bell = { partials: { 1: 1, 2: 0.7, 2.76: 0.6, 5.4: 0.3 }, ring: 0.35 };
/** @type {Timbre} */
const gong = { partials: { 1: 0.9, 2.1: 1, 2.9: 0.8, 4.3: 0.6, 6.2: 0.3 }, ring: 0.7 };
/** @type {Timbre} */
const wood = { partials: { 1: 1, 2.57: 0.8, 4.2: 0.5 }, ring: 0.05 };
/** @type {Timbre} */
const bubble = { partials: { 1: 1, 2: 0.8, 3: 0.4 }, ring: 0.6 };

/**
 * One tone after the other.
 * @param {Timbre} timbre
 * @param {number} step seconds from one to the next
 * @param {number} lasts seconds of each
 * @param {Pitch[]} pitches 0: a rest
 * @returns {Tone[]}
 */
function row(timbre, step, lasts, pitches) {
  return pitches.flatMap((pitch, index) => (pitch === 0 ? [] : { at: index * step, lasts, pitch, timbre }));
}

/**
 * @param {number} times
 * @param {Pitch[]} pitches
 */
function repeat(times, ...pitches) {
  return Array.from({ length: times }, () => pitches).flat();
}

const sounds = {
  sci_fi_alert_1: row(buzz, 0.4, 0.34, repeat(3, [500, 1800])),
  sci_fi_alert_2: row(beep, 0.2, 0.17, repeat(2, ...repeat(3, [3200, 700]), 0)),
  sci_fi_alert_3: row(buzz, 0.11, 0.11, repeat(6, 880, 1320)),
  sci_fi_alert_4: row(siren, 0.7, 0.7, [1900, [1900, 2800]]),
  beeper_double_alert: row(beep, 0.23, 0.16, repeat(2, 2200, 2200, 0)),
  triple_bell_alert: row(bell, 0.42, 0.7, repeat(3, 1175)),
  melody_alert: row(harp, 0.13, 0.4, repeat(2, 784, 988, 1175, 1568, 0)),
  triple_tap_alert: row(wood, 0.14, 0.2, repeat(2, 1250, 1250, 1250, 0, 0)),
  double_tap_alert: row(wood, 0.17, 0.25, repeat(2, 720, 720, 0, 0)),
  low_bell_melody_alert: row(gong, 0.34, 0.85, [523, 440, 349]),
  low_melody_sound: row(horn, 0.24, 0.3, [330, 392, 330, 262, 330]),
  bell_melody_sound: row(bell, 0.2, 0.7, [1047, 1319, 1568, 2093]),
  low_single_bubble_sound: row(bubble, 0, 1.1, [[300, 1150]]),
  low_single_ding: row(gong, 0, 1.5, [587]),
  bell_ringtone_sound: row(bell, 0.045, 0.12, repeat(14, 1760, 2350)),
  double_ding_sound: row(bell, 0.6, 0.8, repeat(2, 1568)),
};

/**
 * @param {Tone[]} tones
 * @returns {Float64Array} `fine` times as many samples as the file gets
 */
function play(tones) {
  const end = Math.max(...tones.map(({ at, lasts }) => at + lasts));
  const sound = new Float64Array(Math.round(end * rate * fine));
  for (const { at, lasts, pitch, timbre } of tones) {
    const [from, to] = typeof pitch === 'number' ? [pitch, pitch] : pitch;
    const { ring = Number.POSITIVE_INFINITY, wobble: [speed, depth] = [0, 0] } = timbre;
    const partials = Object.entries(timbre.partials).map(([multiple, strength]) => ({
      multiple: Number(multiple),
      strength,
    }));
    const start = Math.round(at * rate * fine);
    const length = Math.min(Math.round(lasts * rate * fine), sound.length - start);
    let turns = 0;
    for (let index = 0; index < length; index++) {
      const time = index / rate / fine;
      const sway = 1 + depth * Math.sin(2 * Math.PI * speed * time);
      turns += (from * (to / from) ** (time / lasts) * sway) / rate / fine;
      const edge = Math.min(1, time / 0.004, (lasts - time) / 0.01); // a sudden edge would click
      for (const { multiple, strength } of partials) {
        const fading = Math.exp((-time * Math.sqrt(multiple)) / ring);
        const sample = edge * strength * fading * Math.sin(2 * Math.PI * multiple * turns);
        sound[start + index] = (sound[start + index] ?? 0) + sample;
      }
    }
  }
  // Pressed against the limit, so that what fades stays loud for longer.
  const peak = peakOf(sound);
  return sound.map(value => Math.tanh((3 * value) / peak));
}

/**
 * Takes every so many samples, without the pitches that the file can't hold: they would rattle.
 * @param {Float64Array} sound
 */
function thin(sound) {
  const reach = 12 * fine;
  const weights = Array.from({ length: 2 * reach + 1 }, (_, index) => {
    const x = (Math.PI * 0.9 * (index - reach)) / fine;
    return (x === 0 ? 1 : Math.sin(x) / x) * Math.cos((Math.PI * (index - reach)) / 2 / (reach + 1)) ** 2;
  });
  const sampleAt = (/** @type {number} */ middle) =>
    weights.reduce((sum, weight, index) => sum + weight * (sound[middle + index - reach] ?? 0), 0);
  return new Float64Array(Math.floor(sound.length / fine)).map((_, index) => sampleAt(index * fine));
}

/** @param {Float64Array} sound */
function peakOf(sound) {
  return sound.reduce((highest, value) => Math.max(highest, Math.abs(value)), 0);
}

/**
 * 16 bits, one channel: what web views and the notifications of both systems play.
 * @param {Float64Array} sound
 */
function wave(sound) {
  const file = Buffer.alloc(44 + 2 * sound.length);
  file.write('RIFF', 0);
  file.writeUInt32LE(file.length - 8, 4);
  file.write('WAVEfmt ', 8);
  file.writeUInt32LE(16, 16);
  file.writeUInt16LE(1, 20); // not compressed
  file.writeUInt16LE(1, 22);
  file.writeUInt32LE(rate, 24);
  file.writeUInt32LE(2 * rate, 28);
  file.writeUInt16LE(2, 32);
  file.writeUInt16LE(16, 34);
  file.write('data', 36);
  file.writeUInt32LE(2 * sound.length, 40);
  const scale = 32_000 / peakOf(sound);
  for (const [index, value] of sound.entries()) file.writeInt16LE(Math.round(value * scale), 44 + 2 * index);
  return file;
}

const folder = join(root, 'public/sounds');
mkdirSync(folder, { recursive: true });
for (const [name, tones] of Object.entries(sounds))
  writeFileSync(join(folder, `${name}.wav`), wave(thin(play(tones))));
