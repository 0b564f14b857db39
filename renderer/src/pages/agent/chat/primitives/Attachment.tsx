/*
 * Small parts that together show a file as a chip: its picture or icon, its name and its buttons.
 * They hold no state and come mostly from part, so the caller nests them and supplies content and
 * handlers.
 */
import { Button, type ButtonProps } from '#page/components/Button.tsx';
import { cn } from '#page/components/classNames.ts';
import { part } from './part.tsx';

/** A file that goes, or went, with a question. */
export const Attachment = part(
  'div',
  'attachment',
  'flex max-w-44 min-w-0 items-center gap-2 rounded-control border border-border bg-card p-1 text-caption',
);
export const AttachmentGroup = part('div', 'attachment-group', 'flex flex-wrap gap-1.5');
export const AttachmentMedia = part(
  'div',
  'attachment-media',
  'flex size-8 shrink-0 items-center justify-center overflow-hidden rounded-[4px] bg-secondary text-muted-foreground [&_img]:size-full [&_img]:object-cover [&_svg]:size-4',
);
/**
 * May shrink below the width of its text; without that the title would not be cut short.
 */
export const AttachmentContent = part('div', 'attachment-content', 'min-w-0 flex-1');
export const AttachmentTitle = part('div', 'attachment-title', 'truncate');
export const AttachmentActions = part('div', 'attachment-actions', 'flex shrink-0');

/**
 * Props come last, so a caller can replace the variant or the size.
 */
export function AttachmentAction({ className, ...props }: ButtonProps) {
  return (
    <Button
      data-slot="attachment-action"
      variant="ghost"
      size="icon"
      className={cn('size-6 [&_svg:not([class*=size-])]:size-3.5', className)}
      {...props}
    />
  );
}
