/** One still over the whole window, to judge it and go on to the next. */
export { StillPreview } from './StillPreview.tsx';
