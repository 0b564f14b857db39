import { Dialog as DialogPrimitive } from 'radix-ui';
import type { ComponentProps } from 'react';
import { cn } from './classNames.ts';
import { DialogDescription, DialogTitle, PanelCloseButton } from './Dialog.tsx';
import { useOutsideGuard, useReturnFocus } from './overlayGuards.ts';
import { usePageZoom } from './pageZoom.ts';

export const Sheet = DialogPrimitive.Root;
export const SheetTrigger = DialogPrimitive.Trigger;
export const SheetPortal = DialogPrimitive.Portal;
export const SheetTitle = DialogTitle;
export const SheetDescription = DialogDescription;

export function SheetOverlay({ className, ...props }: ComponentProps<typeof DialogPrimitive.Overlay>) {
  return (
    <DialogPrimitive.Overlay
      className={cn('fixed inset-0 z-200 bg-black/60 transition-opacity duration-150 starting:opacity-0', className)}
      {...props}
    />
  );
}

type SheetContentProps = ComponentProps<typeof DialogPrimitive.Content> & {
  side?: 'right' | 'left';
  showCloseButton?: boolean;
};

export function SheetContent(props: SheetContentProps) {
  return (
    <SheetPortal>
      <SheetOverlay />
      <SheetPanel {...props} />
    </SheetPortal>
  );
}

function SheetPanel({
  side = 'right',
  showCloseButton = false,
  onPointerDownOutside,
  onInteractOutside,
  onCloseAutoFocus,
  className,
  style,
  children,
  ...props
}: SheetContentProps) {
  const guard = useOutsideGuard();
  const returnFocus = useReturnFocus(onCloseAutoFocus);
  const zoomed = usePageZoom('(100vh - 40px)', { maxWidth: undefined, ...style });
  return (
    <DialogPrimitive.Content
      className={cn(
        // The title bar stays on top of everything: 40 px of it would hide the sheet's own header.
        '@container/view app-no-drag fixed top-[calc(40px/var(--page-zoom,1))] bottom-0 z-200 flex w-full max-w-md flex-col overflow-hidden border-border',
        'bg-popover text-body text-foreground shadow-float outline-none',
        'transition-[opacity,translate] duration-180 ease-out starting:opacity-0',
        side === 'right' ? 'right-0 border-l starting:translate-x-8' : 'left-0 border-r starting:-translate-x-8',
        className,
      )}
      onPointerDownOutside={guard(onPointerDownOutside)}
      onInteractOutside={guard(onInteractOutside)}
      onCloseAutoFocus={returnFocus}
      style={zoomed}
      {...props}
    >
      {children}
      {showCloseButton && <PanelCloseButton />}
    </DialogPrimitive.Content>
  );
}

export function SheetHeader({ className, ...props }: ComponentProps<'div'>) {
  return (
    <div
      className={cn('flex shrink-0 items-center justify-between gap-3 border-b border-rule px-5 py-3.5', className)}
      {...props}
    />
  );
}

export function SheetBody({ className, ...props }: ComponentProps<'div'>) {
  return <div className={cn('min-h-0 flex-1 overflow-y-auto px-5 py-4', className)} {...props} />;
}

export function SheetFooter({ className, ...props }: ComponentProps<'div'>) {
  return (
    <div
      className={cn('flex shrink-0 items-center justify-end gap-2 border-t border-rule px-5 py-3', className)}
      {...props}
    />
  );
}
