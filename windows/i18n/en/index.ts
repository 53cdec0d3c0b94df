import { browser } from './browser.ts';
import { cardImport } from './cardImport.ts';
import { common } from './common.ts';
import { critique } from './critique.ts';
import { curation } from './curation.ts';
import { editor } from './editor.ts';
import { editorAdjustments } from './editorAdjustments.ts';
import { editorEngines } from './editorEngines.ts';
import { editorGeometry } from './editorGeometry.ts';
import { filters } from './filters.ts';
import { grid } from './grid.ts';
import { metadata } from './metadata.ts';
import { preview } from './preview.ts';
import { rawSettings } from './rawSettings.ts';
import { remote } from './remote.ts';
import { settings } from './settings.ts';
import { stillExport } from './stillExport.ts';
import { videoFrames } from './videoFrames.ts';

export const en = {
  ...browser,
  ...cardImport,
  ...common,
  ...critique,
  ...curation,
  ...editor,
  ...editorAdjustments,
  ...editorEngines,
  ...editorGeometry,
  ...filters,
  ...grid,
  ...metadata,
  ...preview,
  ...rawSettings,
  ...remote,
  ...settings,
  ...stillExport,
  ...videoFrames,
};

export type English = typeof en;
