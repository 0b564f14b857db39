import type { ReactNode } from 'react';
import { Dialog, DialogBody, DialogContent, DialogHeader, DialogTitle } from '#page/components/Dialog.tsx';

export interface DetailDialogProps {
  onClose: () => void;
  title: string;
}

interface DetailDialogFrameProps extends DetailDialogProps {
  /** Sets the greatest width. */
  className: string;
  children: ReactNode;
}

/** A dialog around one table. */
export function DetailDialog({ onClose, title, className, children }: DetailDialogFrameProps) {
  return (
    <Dialog open onOpenChange={next => !next && onClose()}>
      <DialogContent aria-describedby={undefined} className={className}>
        <DialogHeader>
          <DialogTitle className="truncate" title={title}>
            {title}
          </DialogTitle>
        </DialogHeader>
        <DialogBody>{children}</DialogBody>
      </DialogContent>
    </Dialog>
  );
}

/** The frame of a table in a dialog. */
export function TableFrame({ children }: { children: ReactNode }) {
  return <div className="min-w-0 rounded-card border border-border bg-card">{children}</div>;
}
