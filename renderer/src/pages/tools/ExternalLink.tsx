/*
 * Renders a link that opens in a new tab, with an icon after its content; `noopener` denies the
 * opened page a handle on this window, and `noreferrer` withholds the address it was opened from.
 */
import { ExternalLink as ExternalIcon } from 'lucide-react';
import type { ReactNode } from 'react';
import { cn } from '#page/components/classNames.ts';

interface ExternalLinkProps {
  href: string;
  /**
   * Goes after the link's own classes; the cloud card passes `relative` to lift the link above its
   * button.
   */
  className?: string;
  children: ReactNode;
}

/** Opens outside the program. */
export function ExternalLink({ href, className, children }: ExternalLinkProps) {
  return (
    <a
      href={href}
      target="_blank"
      rel="noopener noreferrer"
      className={cn(
        'inline-flex w-fit items-center gap-1.5 rounded text-caption text-muted-foreground hover:text-foreground hover:underline',
        className,
      )}
    >
      {children}
      <ExternalIcon aria-hidden className="size-3" />
    </a>
  );
}
