import type { EditVariant } from '../../../common/edit/editVariant.ts';
import type { MediaStack } from '../../../common/library/mediaStack.ts';
import type { FileMetadata } from '../../../common/metadata/fileMetadata.ts';
import type { Lookup } from './lookup.ts';

/** What files are stacked by, besides their list. The window's store is one. */
export interface StackInputs {
  /** By stack id. */
  mediaStacks: ReadonlyMap<string, MediaStack>;
  /** The stack id of each member. */
  mediaStackByFilePath: ReadonlyMap<string, string>;
  mediaStackExpandedIds: ReadonlySet<string>;
  /** The user's choices, by the keys of stacks that form by themselves. */
  mediaAutoStackTopPaths: ReadonlyMap<string, string>;
  mediaAutoStackIgnoredKeys: ReadonlySet<string>;
  /** In the order in which they are shown. */
  editVariantsByOriginalPath: ReadonlyMap<string, readonly EditVariant[]>;
  nikonBurstAutoStackingEnabled: boolean;
  fileMetadataMap: Lookup<FileMetadata>;
}
