import { mkdirSync, readFileSync, renameSync, writeFileSync } from 'node:fs';
import path from 'node:path';

export interface HelperCall {
  command: string;
  params: Record<string, unknown>;
}

export interface Rule {
  command: string;
  /** A text that the parameters have to hold. */
  about?: string;
  data?: unknown;
  error?: string;
  /** What the helper does wrong: "waits" answers only after `release`, "stutters" writes byte by byte. */
  acts?: 'exits' | 'waits' | 'garbles' | 'stutters';
}

/** The helpers are applications of macOS, which Windows never starts. */
export const canUseStandInHelpers = process.platform !== 'win32';

export const AI_HELPER = 'AIHelper.app/Contents/MacOS/ai-helper';
const CLOUDKIT_HELPER = 'CloudKitHelper.app/Contents/MacOS/cloudkit-helper';

/** Puts both helpers into a folder, where the application finds them through the variable KIVOMA_PROGRAMS. */
export function installStandInHelpers(folder: string) {
  const inFolder = (name: string) => path.join(folder, name);
  const command = [process.execPath, path.join(import.meta.dirname, 'scriptedHelper.ts'), folder];
  for (const program of [AI_HELPER, CLOUDKIT_HELPER].map(inFolder)) {
    mkdirSync(path.dirname(program), { recursive: true });
    writeFileSync(program, `#!/bin/sh\nexec ${command.map((word) => `'${word}'`).join(' ')}\n`, {
      mode: 0o755,
    });
  }
  writeFileSync(inFolder('calls.log'), '');
  writeFileSync(inFolder('rules.json'), '[]');

  const calls = (): HelperCall[] =>
    readFileSync(inFolder('calls.log'), 'utf8')
      .split('\n')
      .slice(0, -1)
      .map((line) => JSON.parse(line));
  return {
    folder,
    /** Replaces the rules before them. */
    follow(...rules: Rule[]) {
      writeFileSync(inFolder('rules.new'), JSON.stringify(rules));
      renameSync(inFolder('rules.new'), inFolder('rules.json'));
    },
    release: () => writeFileSync(inFolder('go'), ''),
    commands: () => calls().map((call) => call.command),
    paramsOf: (wanted: string) => calls().flatMap((call) => (call.command === wanted ? [call.params] : [])),
  };
}

export type StandInHelpers = ReturnType<typeof installStandInHelpers>;

/** What the AI helper says of a photo, besides its two pictures. */
export const EXAMPLE_CRITIQUE = {
  imageHash: 'abc123',
  exif: { camera: 'NIKON Z 8', gpsLat: 0, gpsLon: 9.5 },
  technicalFacts: { aestheticScore: 0.5, horizonTiltDegrees: -1.25, sceneTags: ['beach'] },
  analysis: {},
  critique: {
    overallAssessment: 'A calm picture with one clear subject.',
    strengths: ['The subject stands out.', 'The colours are quiet.'],
    technicalNote: 'Sharp where it matters.',
  },
  reviewMarkdown: '# Calm',
  displaySummary: 'Calm',
};
