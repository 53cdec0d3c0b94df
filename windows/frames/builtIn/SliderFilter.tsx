import type { ColorAdjustments } from '../../../common/video/frameExtraction.ts';

/** From red, green and blue to luma and the two colour differences of ITU-R BT.709, in the range that video uses. */
const TO_VIDEO = `
   0.1826  0.6142  0.0620 0 0.0627
  -0.1006 -0.3386  0.4392 0 0.5020
   0.4392 -0.3989 -0.0403 0 0.5020
   0 0 0 1 0`;
const FROM_VIDEO = `
  1.1644  0.0000  1.7927 0 -0.9729
  1.1644 -0.2132 -0.5329 0  0.3014
  1.1644  2.1124  0.0000 0 -1.1334
  0 0 0 1 0`;
const GREY = 128 / 255;

/**
 * Colours an element by the panel's sliders. It takes the steps that ffmpeg takes for the stills, levels that are cut
 * off on the way included, so that both look the same.
 */
export function SliderFilter({ id, color }: { id: string; color: ColorAdjustments }) {
  const { brightness, contrast, saturation } = color;
  const chroma = { type: 'linear', slope: saturation, intercept: GREY * (1 - saturation) } as const;
  return (
    <svg width={0} height={0} style={{ position: 'absolute' }} aria-hidden="true">
      <filter id={id} colorInterpolationFilters="sRGB">
        <feColorMatrix values={TO_VIDEO} />
        <feComponentTransfer>
          <feFuncR type="linear" slope={contrast} intercept={GREY * (1 - contrast) + brightness} />
          <feFuncG {...chroma} />
          <feFuncB {...chroma} />
        </feComponentTransfer>
        <feColorMatrix values={FROM_VIDEO} />
      </filter>
    </svg>
  );
}
