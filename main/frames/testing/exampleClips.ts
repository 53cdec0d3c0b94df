// For tests: small clips and a LUT whose effect can't be missed.
import { execFileSync, spawnSync } from 'node:child_process';

export const hasFfmpeg = spawnSync('ffmpeg', ['-version']).status === 0;

/** Four seconds at 25 frames a second, begun at 10:00:00 UTC. Its red is 50 times the seconds; green is 100, blue 40. */
export function writeClip(filePath: string, encoding = ['-pix_fmt', 'yuv420p']): string {
  const picture = "color=s=160x90:r=25:d=4,format=gbrp,geq=r='50*T':g=100:b=40";
  const time = ['-metadata', 'creation_time=2024-05-06T10:00:00Z'];
  execFileSync('ffmpeg', ['-v', 'error', '-f', 'lavfi', '-i', picture, ...time, ...encoding, filePath]);
  return filePath;
}

export const PRORES_10_BITS = ['-c:v', 'prores', '-pix_fmt', 'yuv422p10le'];

export const INVERTING_LUT = 'LUT_3D_SIZE 2\n1 1 1\n0 1 1\n1 0 1\n0 0 1\n1 1 0\n0 1 0\n1 0 0\n0 0 0\n';

/** A check of red, green and blue that leaves room for what two lossy encodings do. */
export const isAbout = (expected: number[]) => (color: number[]) =>
  expected.every((level, channel) => Math.abs(level - (color[channel] ?? -99)) < 8);
