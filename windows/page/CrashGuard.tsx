import { TriangleAlert } from 'lucide-react';
import { Component, type ReactNode } from 'react';
import { LibraryNotLoaded } from '../state/index.ts';
import { Button, EmptyState } from '../ui/index.ts';
import { crashTexts } from './texts.ts';

interface CrashGuardProps {
  children: ReactNode;
}

interface Trouble {
  title: string;
  hint: string;
}

/**
 * Stands in for a page whose drawing failed, so that nobody is left with a blank window, and for one that has no
 * library to show.
 */
export class CrashGuard extends Component<CrashGuardProps, { trouble?: Trouble }> {
  override state: { trouble?: Trouble } = {};

  static getDerivedStateFromError(error: unknown) {
    return { trouble: troubleIn(error) };
  }

  override render() {
    const { trouble } = this.state;
    if (!trouble) return this.props.children;
    return (
      <EmptyState icon={TriangleAlert} {...trouble}>
        <Button kind="primary" autoFocus onClick={() => location.reload()}>
          {crashTexts().reload}
        </Button>
      </EmptyState>
    );
  }
}

function troubleIn(error: unknown): Trouble {
  const { crashed, crashedHint, notLoaded, notLoadedHint } = crashTexts();
  if (!(error instanceof LibraryNotLoaded)) return { title: crashed, hint: crashedHint };
  return { title: notLoaded, hint: `${notLoadedHint} (${error.message})` };
}
