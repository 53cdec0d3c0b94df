// Which native program, if any, takes the place of our own raw developer.
import { isDngPath } from '../../../common/decoding/fileKinds.ts';
import { programPath, runHelper } from '../../programs/index.ts';
import { lastJsonLine } from '../jsonLines.ts';

let hasAvx2 = false;

/** Asks the baseline build whether the processor can run the faster one. Until it answers, the baseline is used. */
export async function warmRawDevCpuProbe(platform = process.platform): Promise<void> {
  if (platform !== 'win32') return;
  const run = await runHelper(programPath('Kivoma-RawDev'), ['--probe-cpu'], { timeoutMs: 2000 });
  const answer = run.ok ? lastJsonLine(run.output) : null;
  hasAvx2 = answer?.avx2 === true && answer.x64v3 === true;
}

export function nativeDeveloperFor(filePath: string, platform = process.platform): string | null {
  if (platform !== 'win32') return programPath('Kivoma-RawDev');
  if (isDngPath(filePath)) return programPath('dng-sdk-decoder');
  return (wantsAvx2() ? programPath('Kivoma-RawDev-avx2') : null) ?? programPath('Kivoma-RawDev');
}

function wantsAvx2(): boolean {
  const isOn = (value = '') => !['', '0', 'false'].includes(value);
  if (isOn(process.env.KIVOMA_RAWDEV_DISABLE_AVX2)) return false;
  return isOn(process.env.KIVOMA_RAWDEV_FORCE_AVX2) || hasAvx2;
}
