import { CircleAlert, CircleCheck, X } from 'lucide-react';
import { useEffect, useRef } from 'react';
import { createPortal } from 'react-dom';
import { useStore } from 'zustand';
import { Button } from './Button.tsx';
import { Icon } from './Icon.tsx';
import { IconButton } from './IconButton.tsx';
import { openDialogs } from './openDialogs.ts';
import styles from './Toasts.module.css';
import { dismissToast, shownToasts, type Toast } from './toasts.ts';

interface ToastsProps {
  dismissLabel: string;
}

/** Renders the toasts, inside the topmost dialog if there is one, since only that can be clicked. */
export function Toasts(props: ToastsProps) {
  const dialog = useStore(openDialogs, (dialogs) => dialogs.at(-1));
  const region = <ToastRegion {...props} />;
  return dialog ? createPortal(region, dialog) : region;
}

function ToastRegion({ dismissLabel }: ToastsProps) {
  const toasts = useStore(shownToasts);
  const region = useRef<HTMLDivElement>(null);

  useEffect(() => {
    // The dialog around the toasts may have closed with the very change that brought a toast.
    if (!region.current?.isConnected) return;
    // Shown anew with each message, it comes to lie over a popover that was opened since.
    region.current.hidePopover();
    if (toasts.length > 0) region.current.showPopover();
  }, [toasts]);

  return (
    <div ref={region} popover="manual" role="log" className={styles.toasts}>
      {toasts.map((toast) => (
        <ToastRow key={toast.text} toast={toast} dismissLabel={dismissLabel} />
      ))}
    </div>
  );
}

function ToastRow({ toast, dismissLabel }: { toast: Toast; dismissLabel: string }) {
  const { text, isError, isSuccess, action } = toast;
  const dismiss = () => dismissToast(toast);
  return (
    <div className={styles.toast} role={isError ? 'alert' : undefined}>
      {isError && <Icon shape={CircleAlert} />}
      {isSuccess && <Icon shape={CircleCheck} />}
      <p className={styles.text}>{text}</p>
      {action && (
        <Button
          onClick={() => {
            dismiss();
            action.run();
          }}
        >
          {action.label}
        </Button>
      )}
      <IconButton icon={X} label={dismissLabel} onClick={dismiss} />
    </div>
  );
}
