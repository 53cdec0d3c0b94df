import { TriangleAlert } from 'lucide-react';
import { Component, type ReactNode } from 'react';
import { LibraryNotLoaded } from '../state/index.ts';
import { Button, EmptyState } from '../ui/index.ts';
import { crashTexts } from './crashTexts.ts';

interface ErrorBoundaryProps {
  children: ReactNode;
}

interface Failure {
  title: string;
  hint: string;
}

/**
 * Stands in for a page whose drawing failed, so that nobody is left with a blank window, and for one that has no
 * library to show.
 */
export class ErrorBoundary extends Component<ErrorBoundaryProps, { failure?: Failure }> {
  override state: { failure?: Failure } = {};

  static getDerivedStateFromError(error: unknown) {
    return { failure: describeFailure(error) };
  }

  override render() {
    const { failure } = this.state;
    if (!failure) return this.props.children;
    return (
      <EmptyState icon={TriangleAlert} {...failure}>
        <Button kind="primary" autoFocus onClick={reload}>
          {crashTexts().reload}
        </Button>
      </EmptyState>
    );
  }
}

function reload(): void {
  // The new page knows nothing of an earlier wish to close its window.
  window.vexaAPI.previewBeforeCloseIs('open');
  location.reload();
}

function describeFailure(error: unknown): Failure {
  const { crashed, crashedHint, notLoaded, notLoadedHint } = crashTexts();
  if (!(error instanceof LibraryNotLoaded)) return { title: crashed, hint: crashedHint };
  return { title: notLoaded, hint: `${notLoadedHint} (${error.message})` };
}
