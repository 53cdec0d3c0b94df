import { EngineBlock } from './EngineBlock.tsx';
import { LensDatabaseBlock } from './LensDatabaseBlock.tsx';
import { LibrawBlock } from './LibrawBlock.tsx';
import { useRawSettings } from './useRawSettings.ts';

/** The defaults of RAW development. Editor and export read them when they begin a picture. */
export function RawDevelopSettings() {
  const form = useRawSettings();
  return (
    <>
      <EngineBlock {...form} />
      <LibrawBlock {...form} />
      <LensDatabaseBlock />
    </>
  );
}
