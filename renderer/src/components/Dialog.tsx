import { X } from 'lucide-react';
import { Dialog as DialogPrimitive } from 'radix-ui';
import { type ComponentProps, useLayoutEffect, useRef } from 'react';
import { useTranslation } from 'react-i18next';
import { cn } from './classNames.ts';
import { ModalPresence } from './modalRegistry.ts';
import { usePageZoom } from './pageZoom.ts';
import { useOutsideGuard, useReturnFocus } from './overlayGuards.ts';

export const Dialog = DialogPrimitive.Root;
export const DialogPortal = DialogPrimitive.Portal;
export const DialogClose = DialogPrimitive.Close;

export function DialogOverlay({ className, ...props }: ComponentProps<typeof DialogPrimitive.Overlay>) {
  return (
    <DialogPrimitive.Overlay
      className={cn(
        // Not outside the drag region: the title bar lies above, and must go on moving the window.
        'fixed inset-0 z-250 bg-black/50 transition-opacity duration-150 starting:opacity-0',
        className,
      )}
      {...props}
    />
  );
}

/** The cross in a panel's top right corner. */
export function PanelCloseButton() {
  const { t } = useTranslation('common');
  return (
    <DialogPrimitive.Close
      aria-label={t('action.close')}
      className={cn(
        'absolute top-3 right-3 z-1 inline-flex size-7 items-center justify-center rounded-control',
        'text-muted-foreground transition-colors duration-150 hover:bg-accent hover:text-foreground',
      )}
    >
      <X aria-hidden className="size-4" />
    </DialogPrimitive.Close>
  );
}

/** What is being saved may be refused, and is then still needed. The dialog on top has the focus. */
const unlessWorking =
  <E extends Event>(handler: ((event: E) => void) | undefined) =>
  (event: E) => {
    const panel = document.activeElement?.closest('[data-dialog-content]');
    if (panel?.querySelector('[data-working]')) event.preventDefault();
    handler?.(event);
  };

type DialogContentProps = ComponentProps<typeof DialogPrimitive.Content> & { showCloseButton?: boolean };

export function DialogContent(props: DialogContentProps) {
  return (
    <DialogPortal>
      <DialogOverlay />
      <DialogPanel {...props} />
    </DialogPortal>
  );
}

function DialogPanel({
  showCloseButton = true,
  onPointerDownOutside,
  onInteractOutside,
  onEscapeKeyDown,
  onCloseAutoFocus,
  className,
  style,
  children,
  ...props
}: DialogContentProps) {
  const guard = useOutsideGuard();
  const returnFocus = useReturnFocus(onCloseAutoFocus);
  const zoomed = usePageZoom('(100vh - 88px)', { maxWidth: undefined, ...style });
  return (
    <DialogPrimitive.Content
      data-dialog-content=""
      className={cn(
        // In the middle of the window, but never under the title bar's 40 px.
        // On its backdrop's level: the backdrop of a dialog that opens over this one lies above it.
        '@container/view app-no-drag fixed inset-0 z-250 m-auto flex h-fit max-h-[min(92vh,780px,100vh-88px)]',
        'w-[calc(100%-32px)] max-w-[512px] flex-col overflow-hidden rounded-dialog border border-border bg-popover text-body text-foreground shadow-float',
        'outline-none transition-opacity duration-150 starting:opacity-0',
        className,
      )}
      onPointerDownOutside={guard(unlessWorking(onPointerDownOutside))}
      onInteractOutside={guard(unlessWorking(onInteractOutside))}
      onEscapeKeyDown={unlessWorking(onEscapeKeyDown)}
      onCloseAutoFocus={returnFocus}
      style={zoomed}
      {...props}
    >
      <ModalPresence />
      {children}
      {showCloseButton && <PanelCloseButton />}
    </DialogPrimitive.Content>
  );
}

export function DialogHeader({ className, ...props }: ComponentProps<'div'>) {
  return <div className={cn('shrink-0 border-b border-rule py-3.5 pr-12 pl-5', className)} {...props} />;
}

/**
 * `saving`: nothing can be changed, since it would be lost when the dialog closes. Meanwhile the dialog itself has the
 * focus.
 */
export function DialogBody({ className, saving = false, ...props }: ComponentProps<'div'> & { saving?: boolean }) {
  const body = useRef<HTMLDivElement>(null);
  const left = useRef<HTMLElement>(null);
  useLayoutEffect(() => {
    const panel = body.current?.closest<HTMLElement>('[data-dialog-content]');
    const field = document.activeElement as HTMLElement;
    if (saving && body.current?.contains(field)) {
      left.current = field;
      panel?.focus();
    } else if (!saving) {
      if (field === panel) left.current?.focus();
      left.current = null;
    }
  }, [saving]);
  return (
    <div ref={body} inert={saving} className={cn('min-h-0 flex-1 overflow-y-auto px-5 py-4', className)} {...props} />
  );
}

export function DialogFooter({ className, ...props }: ComponentProps<'div'>) {
  return (
    <div
      className={cn('flex shrink-0 items-center justify-between gap-2 border-t border-rule px-5 py-3', className)}
      {...props}
    />
  );
}

export function DialogTitle({ className, ...props }: ComponentProps<typeof DialogPrimitive.Title>) {
  return (
    <DialogPrimitive.Title
      className={cn('text-base leading-6 font-semibold tracking-[-0.01em] wrap-anywhere', className)}
      {...props}
    />
  );
}

export function DialogDescription({ className, ...props }: ComponentProps<typeof DialogPrimitive.Description>) {
  return (
    <DialogPrimitive.Description
      className={cn('mt-1 text-body text-muted-foreground wrap-anywhere', className)}
      {...props}
    />
  );
}
