/*
 * Holds the shared look of texts that providers wrote: a class list for the wrapper and
 * replacements for the elements that markdown produces. `IncidentMarkdown` and `EventText` use
 * both, so a change here shows in either. Links and pictures both end in `StatusLink`.
 */
import type { ComponentProps } from 'react';
import type { Components } from 'react-markdown';
import { cn } from '#page/components/classNames.ts';

/** How the providers' own words look. */
export const STATUS_TEXT = cn(
  'min-w-0 text-body wrap-anywhere whitespace-normal select-text',
  '[&_:is(p,ul,ol,pre,blockquote)]:my-2 [&>:first-child]:mt-0 [&>:last-child]:mb-0',
  '[&_:is(h1,h2,h3,h4,h5,h6)]:mt-4 [&_:is(h1,h2,h3,h4,h5,h6)]:mb-1.5 [&_:is(h1,h2,h3,h4,h5,h6)]:font-semibold',
  '[&_ul]:list-disc [&_ul]:pl-5 [&_ol]:list-decimal [&_ol]:pl-5 [&_.contains-task-list]:list-none',
  '[&_code]:rounded [&_code]:bg-foreground/7 [&_code]:px-1 [&_code]:font-mono [&_code]:text-caption',
  '[&_pre]:overflow-x-auto [&_pre]:rounded-control [&_pre]:bg-foreground/5 [&_pre]:px-3 [&_pre]:py-2',
  '[&_pre_code]:bg-transparent [&_pre_code]:p-0 [&_pre_code]:whitespace-pre',
  '[&_table]:w-full [&_table]:border-collapse [&_:is(td,th)]:border [&_:is(td,th)]:border-border',
  '[&_:is(td,th)]:px-2.5 [&_:is(td,th)]:py-1.5 [&_:is(td,th)]:text-left',
);

/**
 * Opens in a new tab, so the page stays as it is; `rel` denies the opened page a handle on this
 * one and the referrer.
 */
function StatusLink({ href, children }: Pick<ComponentProps<'a'>, 'href' | 'children'>) {
  return (
    <a
      href={href}
      target="_blank"
      rel="noopener noreferrer"
      className="text-brand underline decoration-brand/40 underline-offset-3 hover:decoration-brand"
    >
      {children}
    </a>
  );
}

export const statusComponents: Components = {
  // Picks just address and content, so other attributes of the source don't reach the element.
  // Where `EventText` refuses an address, `href` is undefined and the anchor is plain text rather
  // than a link.
  a: ({ href, children }) => <StatusLink href={href}>{children}</StatusLink>,
  // The page loads nothing from elsewhere: a picture is a way to it.
  img: ({ src, alt }) =>
    typeof src === 'string' && src ? <StatusLink href={src}>{alt || src}</StatusLink> : <span>{alt}</span>,
  // A wide table scrolls within its own box instead of widening the text around it.
  table: ({ children }) => (
    <div className="my-2 overflow-x-auto">
      <table>{children}</table>
    </div>
  ),
};
