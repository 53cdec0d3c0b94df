import { type ComponentProps, useState } from 'react';

type ThumbnailImageProps = ComponentProps<'img'> & { src: string };

/** The first picture must not hold up scrolling. A newer one takes its place without a gap, which "async" would leave. */
export function ThumbnailImage({ src, ...props }: ThumbnailImageProps) {
  const [first] = useState(src);
  return <img {...props} src={src} alt="" draggable={false} decoding={src === first ? 'async' : 'sync'} />;
}
