import { openPage } from '../page/index.ts';
import { answerMainProcess } from './mainProcessMessages.ts';
import { PreviewApp } from './PreviewApp.tsx';

// Called before the page has loaded: after that, the main process takes its messages for received.
const { beginShowing } = answerMainProcess();
openPage(<PreviewApp onLibraryLoaded={beginShowing} />, 'preview');
