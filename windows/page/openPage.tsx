import type { ReactNode } from 'react';
import { createRoot } from 'react-dom/client';
import '../ui/page.css';
import { AppearanceProvider } from '../appearance/index.ts';
import { I18nProvider, useI18n } from '../i18n/index.ts';
import { answerBeforeClose } from '../state/index.ts';
import { Toasts, Tooltips } from '../ui/index.ts';
import { CrashGuard } from './CrashGuard.tsx';
import { keepDroppedFilesOut } from './keepDroppedFilesOut.ts';
import { Messages } from './MessageDialog.tsx';

/** Draws a window's content and gives it what every window has. */
export function openPage(content: ReactNode): void {
  const root = document.getElementById('root');
  if (!root) throw new Error('The page has no element "root"');
  answerBeforeClose(window.vexaAPI);
  keepDroppedFilesOut();
  createRoot(root).render(
    <CrashGuard>
      <AppearanceProvider>
        <I18nProvider>
          {content}
          <Messages />
          <PageToasts />
          <Tooltips />
        </I18nProvider>
      </AppearanceProvider>
    </CrashGuard>,
  );
}

function PageToasts() {
  const { t } = useI18n();
  return <Toasts dismissLabel={t('common.close')} />;
}
