import { createContext, type ReactNode, use, useCallback, useEffect, useRef, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { Button } from './Button.tsx';
import { Dialog, DialogContent, DialogDescription, DialogFooter, DialogHeader, DialogTitle } from './Dialog.tsx';

export interface ConfirmRequest {
  title: string;
  description?: ReactNode;
  confirmLabel?: string;
  /** The confirm button takes the destructive look. */
  danger?: boolean;
}

/** Asks the user; true only when they confirm. */
export type Confirm = (request: ConfirmRequest) => Promise<boolean>;

export const ConfirmContext = createContext<Confirm | null>(null);

export function useConfirm(): Confirm {
  const confirm = use(ConfirmContext);
  if (!confirm) throw new Error('useConfirm must be used within ConfirmProvider');
  return confirm;
}

const nobodyWaits = () => {};

export function ConfirmProvider({ children }: { children: ReactNode }) {
  const { t } = useTranslation('common');
  const [request, setRequest] = useState<ConfirmRequest | null>(null);
  const resolve = useRef<(answer: boolean) => void>(nobodyWaits);
  const confirmButton = useRef<HTMLButtonElement>(null);

  const answer = useCallback((value: boolean) => {
    resolve.current(value);
    resolve.current = nobodyWaits;
    setRequest(null);
  }, []);

  const confirm = useCallback<Confirm>(next => {
    resolve.current(false);
    setRequest(next);
    return new Promise(settle => {
      resolve.current = settle;
    });
  }, []);

  // A request that replaces another finds the dialog open already.
  useEffect(() => {
    if (request) confirmButton.current?.focus();
  }, [request]);

  return (
    <ConfirmContext value={confirm}>
      {children}
      <Dialog open={request !== null} onOpenChange={open => !open && answer(false)}>
        {request && (
          <DialogContent
            className="max-w-96"
            onOpenAutoFocus={event => {
              event.preventDefault();
              confirmButton.current?.focus();
            }}
          >
            <DialogHeader className="border-b-0 pt-4 pb-5">
              <DialogTitle>{request.title}</DialogTitle>
              {request.description && <DialogDescription>{request.description}</DialogDescription>}
            </DialogHeader>
            <DialogFooter>
              <Button variant="outline" onClick={() => answer(false)}>
                {t('action.cancel')}
              </Button>
              <Button
                ref={confirmButton}
                variant={request.danger ? 'destructive' : 'default'}
                onClick={() => answer(true)}
              >
                {request.confirmLabel ?? t('action.confirm')}
              </Button>
            </DialogFooter>
          </DialogContent>
        )}
      </Dialog>
    </ConfirmContext>
  );
}
