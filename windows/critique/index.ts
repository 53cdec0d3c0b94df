/** The critique that Apple Intelligence gives of a still: running it, reading it, handing it on. */
export { CritiqueBlock } from './CritiqueBlock.tsx';
export { deleteCritiques } from './deleteCritiques.ts';
export { BrimloreBlock, CritiqueLanguageBlock } from './settingsBlocks.tsx';
