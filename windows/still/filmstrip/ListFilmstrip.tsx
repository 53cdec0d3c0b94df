import type { ComponentProps } from 'react';
import { getCurrentVisibleFiles, useFileStore } from '../../state/index.ts';
import { BottomFilmstrip, FILMSTRIP_SCROLL_KEY } from './BottomFilmstrip.tsx';

type ListFilmstripProps = Pick<
  ComponentProps<typeof BottomFilmstrip>,
  'currentPath' | 'onPick' | 'onContextMenuFile' | 'skipInitialFollowScroll'
>;

/** The filmstrip of the window's own list, with its ratings and its selection. */
export function ListFilmstrip(props: ListFilmstripProps) {
  return (
    <BottomFilmstrip
      files={useFileStore(getCurrentVisibleFiles)}
      fileRatings={useFileStore(({ fileRatings }) => fileRatings)}
      selectedPaths={useFileStore(({ selectedFiles }) => selectedFiles)}
      scrollMemoryKey={FILMSTRIP_SCROLL_KEY}
      {...props}
    />
  );
}
