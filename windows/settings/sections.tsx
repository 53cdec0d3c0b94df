import { VisionAnalysisBlock } from '../aiTags/index.ts';
import { BrimloreBlock, CritiqueLanguageBlock } from '../critique/index.ts';
import { ICloudBlock } from '../icloud/index.ts';
import { LightroomSettings } from '../lightroom/index.ts';
import { isAppleDesktop } from '../platform/index.ts';
import { AppearanceBlock } from './display/AppearanceBlock.tsx';
import { CustomTagsBlock, MatchingNamesBlock, StackingBlock } from './display/libraryBlocks.tsx';
import { VersionBlock } from './display/VersionBlock.tsx';
import {
  EditControlsBlock,
  LanguageBlock,
  MultiWindowBlock,
  PerformanceBlock,
  RemoteBlock,
} from './display/windowBlocks.tsx';
import { ExiftoolBlock } from './integrations/ExiftoolBlock.tsx';
import { ExternalAppsBlock } from './integrations/ExternalAppsBlock.tsx';
import { CacheBlock } from './maintenance/CacheBlock.tsx';
import { MissingFilesBlock } from './maintenance/MissingFilesBlock.tsx';
import { QuilltagBlock } from './maintenance/QuilltagBlock.tsx';
import { ResetBlock } from './maintenance/ResetBlock.tsx';
import { ScrubBlock } from './maintenance/ScrubBlock.tsx';
import { TrashBlock } from './maintenance/TrashBlock.tsx';
import { RawDevelopSettings } from './raw/RawDevelopSettings.tsx';

/** In the order of the page and of its contents. */
export const SETTINGS_SECTION_ITEMS = [
  { id: 'display', Blocks: DisplaySection },
  { id: 'raw', Blocks: RawDevelopSettings },
  { id: 'integrations', Blocks: IntegrationsSection },
  { id: 'tools', Blocks: QuilltagBlock },
  { id: 'maintenance', Blocks: MaintenanceSection },
  { id: 'data', Blocks: DataSection },
] as const;

function DisplaySection() {
  return (
    <>
      <AppearanceBlock />
      <LanguageBlock />
      <PerformanceBlock />
      <EditControlsBlock />
      <RemoteBlock />
      <MultiWindowBlock />
      <VersionBlock />
      <MatchingNamesBlock />
      <StackingBlock />
      <CustomTagsBlock />
    </>
  );
}

function IntegrationsSection() {
  return (
    <>
      <ExternalAppsBlock />
      <LightroomSettings />
      <ExiftoolBlock />
      {isAppleDesktop() && <CritiqueLanguageBlock />}
      {isAppleDesktop() && <BrimloreBlock />}
    </>
  );
}

function MaintenanceSection() {
  return (
    <>
      <ScrubBlock />
      <CacheBlock />
    </>
  );
}

function DataSection() {
  return (
    <>
      <TrashBlock />
      <MissingFilesBlock />
      {isAppleDesktop() && <VisionAnalysisBlock />}
      <ICloudBlock />
      <ResetBlock />
    </>
  );
}
