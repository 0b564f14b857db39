/*
 * Draws the mark as inline SVG rather than an image file, so that theme classes can colour its
 * shapes.
 */
import { cn } from './classNames.ts';

/** The maker's mark, in the colours of the theme. */
export function QanMark({ className }: { className?: string }) {
  // The role and label make screen readers announce one image instead of separate shapes.
  return (
    <svg viewBox="0 0 24 24" role="img" aria-label="qancloud" className={cn('size-6 shrink-0', className)}>
      <rect width="24" height="24" rx="5.5" className="fill-brand" />
      <g fill="none" strokeWidth="2.3" strokeLinecap="round" className="stroke-brand-foreground">
        <rect x="5.6" y="5.2" width="12.4" height="12.4" rx="4.4" />
        <path d="m12.9 12.6 5.5 5.8" />
      </g>
    </svg>
  );
}
