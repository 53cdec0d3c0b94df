/**
 * One still over the whole window, to judge it and go on to the next. The window's store names the still, and
 * `loading/` brings its picture, beside React, so that it is drawn in the frame of the key press. The editor opens in
 * here, too.
 */
export { StillPreview } from './StillPreview.tsx';
