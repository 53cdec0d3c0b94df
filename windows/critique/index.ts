/**
 * The critique that Apple Intelligence gives of a still: running it, reading it, handing it on. It is offered on macOS
 * only. The original picture and its edit can have a critique each.
 */
export { CritiqueBlock } from './CritiqueBlock.tsx';
export { deleteCritiques } from './deleteCritiques.ts';
export { BrimloreBlock, CritiqueLanguageBlock } from './settingsBlocks.tsx';
