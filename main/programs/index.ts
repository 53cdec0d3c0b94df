/** Finds and runs other programs, and our own helpers. */
export { applicationFolder, helperScript } from './applicationFolder.ts';
export { HelperPool } from './helperPool.ts';
export { openablePath } from './longPaths.ts';
export { ProcessPool } from './processPool.ts';
export {
  forgetProgramPaths,
  getFFmpegPath,
  getFFprobePath,
  type ProgramName,
  type ProgramSystem,
  programPath,
  realProgramSystem,
  setProgramSystem,
  withProgramsOf,
} from './programPath.ts';
export {
  type ProgramFailure,
  type ProgramOptions,
  type ProgramRun,
  runHelper,
  runHelperScript,
} from './runHelper.ts';
export { endProgram, startProgram } from './startProgram.ts';
export { inTemporaryFolder, newTemporaryFolder, removeTemporaryFolder } from './temporaryFolder.ts';
