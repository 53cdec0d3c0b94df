import { openPage } from '../page/index.ts';
import { answerMainProcess } from './mainProcessMessages.ts';
import { PreviewApp } from './PreviewApp.tsx';

// Before the page has loaded: from then on the main process takes its messages for received.
const { beginShowing } = answerMainProcess();
openPage(<PreviewApp onLibraryLoaded={beginShowing} />, 'preview');
