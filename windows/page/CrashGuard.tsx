import { TriangleAlert } from 'lucide-react';
import { Component, type ReactNode } from 'react';
import { Button, EmptyState } from '../ui/index.ts';
import { crashTexts } from './texts.ts';

interface CrashGuardProps {
  children: ReactNode;
}

/** Stands in for a page whose drawing failed, so that nobody is left with a blank window. */
export class CrashGuard extends Component<CrashGuardProps, { hasCrashed: boolean }> {
  override state = { hasCrashed: false };

  static getDerivedStateFromError() {
    return { hasCrashed: true };
  }

  override render() {
    if (!this.state.hasCrashed) return this.props.children;
    const texts = crashTexts();
    return (
      <EmptyState icon={TriangleAlert} title={texts.crashed} hint={texts.crashedHint}>
        <Button kind="primary" autoFocus onClick={() => location.reload()}>
          {texts.reload}
        </Button>
      </EmptyState>
    );
  }
}
