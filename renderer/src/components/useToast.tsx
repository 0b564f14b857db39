import { Check, Info, TriangleAlert, X } from 'lucide-react';
import { createContext, type ReactNode, use, useEffect, useLayoutEffect, useMemo, useRef, useState } from 'react';
import { createPortal } from 'react-dom';
import { useTranslation } from 'react-i18next';
import { cn } from './classNames.ts';

export const DEFAULT_DURATION = 3200;
export const ERROR_DURATION = 5200;
/** Between the stack and what stands above it, in pixels. */
const STACK_GAP = 12;

export type ToastVariant = 'success' | 'error' | 'info';

export interface Toast {
  id: number;
  variant: ToastVariant;
  message: string;
}

type ShowToast = (message: string | null | undefined, durationMs?: number) => void;
export type Toasts = Record<ToastVariant, ShowToast>;

export const ToastContext = createContext<Toasts | null>(null);

/** Pixels that the toasts take up at the window's lower edge, for what would cover them. */
export const ToastHeightContext = createContext(0);

export function useToast(): Toasts {
  const toasts = use(ToastContext);
  if (!toasts) throw new Error('useToast must be used within a ToastProvider');
  return toasts;
}

const looks = {
  success: { Icon: Check, border: 'border-success/35', icon: 'text-success' },
  error: { Icon: TriangleAlert, border: 'border-destructive/35', icon: 'text-destructive' },
  info: { Icon: Info, border: 'border-border', icon: 'text-muted-on-shell' },
};

export function ToastCard({ toast, onDismiss }: { toast: Toast; onDismiss: (id: number) => void }) {
  const { t } = useTranslation('common');
  const { Icon, border, icon } = looks[toast.variant];
  return (
    <output
      // An open dialog or menu would take the press for one outside itself, and close.
      onPointerDown={event => event.stopPropagation()}
      className={cn(
        'pointer-events-auto flex items-start gap-2.5 rounded-card border bg-popover py-2.5 pr-2 pl-3 text-body shadow-float',
        'transition-[opacity,translate] duration-180 ease-out starting:translate-y-2 starting:opacity-0',
        border,
      )}
    >
      <Icon aria-hidden className={cn('mt-0.5 size-4 shrink-0', icon)} />
      <div className="max-h-40 min-w-0 flex-1 overflow-y-auto wrap-anywhere whitespace-pre-line select-text">
        {toast.message}
      </div>
      <button
        type="button"
        aria-label={t('action.close')}
        // The focus stays where the user works.
        onMouseDown={event => event.preventDefault()}
        onClick={() => onDismiss(toast.id)}
        className="inline-flex size-5 shrink-0 items-center justify-center rounded text-muted-foreground hover:bg-accent hover:text-foreground"
      >
        <X aria-hidden className="size-3.5" />
      </button>
    </output>
  );
}

export function ToastProvider({ children }: { children: ReactNode }) {
  const [toasts, setToasts] = useState<Toast[]>([]);
  const timers = useRef(new Map<number, ReturnType<typeof setTimeout>>());
  const lastId = useRef(0);
  const stack = useRef<HTMLDivElement>(null);
  const [height, setHeight] = useState(0);
  useLayoutEffect(() => {
    setHeight(toasts.length ? window.innerHeight - stack.current!.offsetTop + STACK_GAP : 0);
  }, [toasts]);

  const { show, dismiss } = useMemo(() => {
    const dismiss = (id: number) => {
      clearTimeout(timers.current.get(id));
      timers.current.delete(id);
      setToasts(shown => shown.filter(toast => toast.id !== id));
    };
    const push =
      (variant: ToastVariant): ShowToast =>
      (message, durationMs = variant === 'error' ? ERROR_DURATION : DEFAULT_DURATION) => {
        if (!message) return;
        const id = ++lastId.current;
        setToasts(shown => [...shown, { id, variant, message }]);
        timers.current.set(
          id,
          setTimeout(() => dismiss(id), durationMs),
        );
      };
    return { show: { success: push('success'), error: push('error'), info: push('info') }, dismiss };
  }, []);

  useEffect(() => {
    const pending = timers.current;
    return () => {
      for (const timer of pending.values()) clearTimeout(timer);
      pending.clear();
    };
  }, []);

  return (
    <ToastContext value={show}>
      <ToastHeightContext value={height}>{children}</ToastHeightContext>
      {createPortal(
        // Each card announces itself. The attribute only keeps an open dialog from hiding the stack from screen readers.
        <div
          ref={stack}
          aria-live="off"
          className="app-no-drag pointer-events-none fixed right-5 bottom-5 z-400 flex w-80 max-w-[calc(100vw-40px)] flex-col gap-2"
        >
          {toasts.map(toast => (
            <ToastCard key={toast.id} toast={toast} onDismiss={dismiss} />
          ))}
        </div>,
        document.body,
      )}
    </ToastContext>
  );
}
