// The folder that stills were last extracted into, which outlives the window.
const KEY = 'kivoma_frame_extract_output_dir';

export const readVideoExtractOutputDir = () => localStorage.getItem(KEY) ?? '';

export function persistVideoExtractOutputDir(outputDir: string): string {
  localStorage.setItem(KEY, outputDir);
  return outputDir;
}

/** Null when the user cancels. */
export async function chooseVideoExtractOutputDir(): Promise<string | null> {
  const chosen = await window.vexaAPI.selectOutputFolder();
  return chosen ? persistVideoExtractOutputDir(chosen) : null;
}
