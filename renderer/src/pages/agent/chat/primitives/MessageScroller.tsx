/*
 * Makes a transcript that scrolls by itself and can be led to either edge. The provider runs
 * useTranscriptScroll once and shares its result through context: viewport and content hand their
 * elements to it by ref, items mark themselves with attributes that it searches for, and the
 * button reads the edges and calls scrollTo. The viewport must enclose the content, and the
 * content the items.
 */
import { ArrowDown } from 'lucide-react';
import { type ComponentProps, createContext, type ReactNode, use } from 'react';
import { Button, type ButtonProps } from '#page/components/Button.tsx';
import { cn } from '#page/components/classNames.ts';
import { part } from './part.tsx';
import { type TranscriptScroll, type TranscriptScrollOptions, useTranscriptScroll } from './useTranscriptScroll.ts';

/**
 * Null stands for no provider, which useMessageScroller turns into an error.
 */
const ScrollerContext = createContext<TranscriptScroll | null>(null);

export function useMessageScroller(): TranscriptScroll {
  const scroller = use(ScrollerContext);
  if (!scroller) throw new Error('Parts of a message scroller must stand within its provider');
  return scroller;
}

interface MessageScrollerProviderProps extends Partial<TranscriptScrollOptions> {
  children: ReactNode;
}

/** The scrolling that the parts below share. Viewport and content belong to it from the start. */
export function MessageScrollerProvider({
  autoScroll = false,
  defaultScrollPosition = 'end',
  children,
}: MessageScrollerProviderProps) {
  // The hook's layout effect reads both refs as soon as it mounts, so viewport and content must be
  // rendered along with the provider, not later.
  const scroller = useTranscriptScroll({ autoScroll, defaultScrollPosition });
  return <ScrollerContext value={scroller}>{children}</ScrollerContext>;
}

/**
 * The button is placed against this box. It belongs beside the viewport, since inside it would
 * scroll away with the messages.
 */
export const MessageScroller = part('div', 'message-scroller', 'relative min-h-0 flex-1 overflow-hidden');

/**
 * Being positioned, it is what an anchor's offsetTop is measured from. The hook sets data-moving
 * while it moves the view itself, and the scroll bar's thumb is hidden for that time. A ref among
 * the props would replace the scroller's own.
 */
export function MessageScrollerViewport({ className, ...props }: ComponentProps<'div'>) {
  return (
    <div
      ref={useMessageScroller().viewport}
      data-slot="message-scroller-viewport"
      className={cn(
        // Room for the scroll bar on both sides keeps the column in the middle.
        'relative size-full overflow-y-auto overscroll-contain [scrollbar-gutter:stable_both-edges]',
        'data-moving:[&::-webkit-scrollbar-thumb]:bg-transparent',
        className,
      )}
      {...props}
    />
  );
}

/**
 * The hook watches the size of this element to notice that the transcript has grown.
 */
export function MessageScrollerContent({ className, ...props }: ComponentProps<'div'>) {
  return (
    <div
      ref={useMessageScroller().content}
      data-slot="message-scroller-content"
      className={cn('flex min-h-full flex-col', className)}
      {...props}
    />
  );
}

interface MessageScrollerItemProps extends ComponentProps<'div'> {
  /**
   * Also tells the hook that a conversation is there: without any such item or anchor it opens at
   * the top.
   */
  messageId: string;
  /** The transcript may open with this item at the top. */
  scrollAnchor?: boolean;
}

export function MessageScrollerItem({
  messageId,
  scrollAnchor = false,
  className,
  ...props
}: MessageScrollerItemProps) {
  // The hook looks for the mere presence of data-scroll-anchor, so false must become undefined;
  // React would otherwise write it out as "false", which matches too.
  return (
    <div
      data-slot="message-scroller-item"
      data-message-id={messageId}
      data-scroll-anchor={scrollAnchor || undefined}
      // What is off screen isn't laid out; it counts as so high until it has been.
      className={cn('[contain-intrinsic-size:auto_10rem] [content-visibility:auto]', className)}
      {...props}
    />
  );
}

interface MessageScrollerButtonProps extends ButtonProps {
  direction?: 'start' | 'end';
}

/** Leads to an edge of the transcript, while it is out of sight. */
export function MessageScrollerButton({
  direction = 'end',
  variant = 'secondary',
  size = 'icon',
  className,
  children,
  ...props
}: MessageScrollerButtonProps) {
  const { isAtStart, isAtEnd, scrollTo } = useMessageScroller();
  // Within 40 pixels counts as being at an edge: with 39 left to the end the button hides, with 40
  // it shows. It stays in the page either way so that it can fade, and inert keeps it from focus
  // and clicks meanwhile. An onClick from the caller replaces the scrolling.
  const isActive = direction === 'end' ? !isAtEnd : !isAtStart;
  return (
    <Button
      data-slot="message-scroller-button"
      data-direction={direction}
      variant={variant}
      size={size}
      inert={!isActive}
      className={cn(
        'absolute left-1/2 -translate-x-1/2 rounded-full border border-border shadow-float',
        'transition-[opacity,translate,scale] duration-150',
        direction === 'end' ? 'bottom-4' : 'top-4',
        !isActive && 'pointer-events-none scale-95 opacity-0',
        !isActive && (direction === 'end' ? 'translate-y-full' : '-translate-y-full'),
        className,
      )}
      onClick={() => scrollTo(direction)}
      {...props}
    >
      {children ?? (
        <>
          <ArrowDown aria-hidden className={cn(direction === 'start' && 'rotate-180')} />
          <span className="sr-only">{direction === 'end' ? 'Scroll to end' : 'Scroll to start'}</span>
        </>
      )}
    </Button>
  );
}
