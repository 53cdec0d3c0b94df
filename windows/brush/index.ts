/** The healing brush: repairs what was painted over, before a picture is rendered. */
export { applyBrushRepairToSource } from './repair/applyBrushRepairToSource.ts';
