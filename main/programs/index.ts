/**
 * Finds and runs other programs, and our own helpers. A program that is started here runs without a shell, gives way to
 * the interface, and ends with the application. One that is not installed is no error: `programPath` answers null,
 * which `runHelper` takes.
 */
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
} from './runHelper.ts';
export { endProgram, startProgram } from './startProgram.ts';
export { inTemporaryFolder, newTemporaryFolder, removeTemporaryFolder } from './temporaryFolder.ts';
