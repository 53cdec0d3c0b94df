import type { ReactNode } from 'react';
import { createRoot } from 'react-dom/client';
import '../ui/page.css';
import { AppearanceProvider, type AppearanceSurface } from '../appearance/index.ts';
import { I18nProvider, useI18n } from '../i18n/index.ts';
import { answerBeforeClose } from '../state/index.ts';
import { Toasts, Tooltips } from '../ui/index.ts';
import { ErrorBoundary } from './ErrorBoundary.tsx';
import { QueuedDialogs } from './QueuedDialogs.tsx';

/** Draws a window's content and gives it what every window has. */
export function openPage(content: ReactNode, defaultSurface?: AppearanceSurface): void {
  const root = document.getElementById('root');
  if (!root) throw new Error('The page has no element "root"');
  answerBeforeClose();
  preventFileDropNavigation();
  createRoot(root).render(
    <ErrorBoundary>
      <AppearanceProvider defaultSurface={defaultSurface}>
        <I18nProvider>
          {/* A window that closes may have a question, also when its content can't be drawn. */}
          <ErrorBoundary>{content}</ErrorBoundary>
          <QueuedDialogs />
          <PageToasts />
          <Tooltips />
        </I18nProvider>
      </AppearanceProvider>
    </ErrorBoundary>,
  );
}

function PageToasts() {
  const { t } = useI18n();
  return <Toasts dismissLabel={t('common.close')} />;
}

/** A file that is dropped where nobody takes it would be opened in place of the page. */
function preventFileDropNavigation(): void {
  const rejectDrop = (event: DragEvent) => {
    if (event.defaultPrevented || !event.dataTransfer?.types.includes('Files')) return;
    event.preventDefault();
    event.dataTransfer.dropEffect = 'none';
  };
  window.addEventListener('dragover', rejectDrop);
  window.addEventListener('drop', rejectDrop);
}
