/*
 * Maps the elements that react-markdown produces to styled ones, and hands on only the properties
 * named here. Links and images both end in AnswerLink, and code is sorted by its language class
 * into a diagram, highlighted code or the plain look. Vertical margins fall away at the first and
 * last child, so an answer sits flush in its container.
 */
import type { Components } from 'react-markdown';
import { cn } from '#page/components/classNames.ts';
import { childrenToString } from './childrenToString.ts';
import { MermaidBlock } from './MermaidBlock.tsx';
import { AnswerLink } from './ObservedLinks.tsx';

/** How the elements of an answer look. */
export const markdownComponents: Components = {
  h1: ({ children }) => <h1 className="mb-3 text-xl leading-7 font-semibold">{children}</h1>,
  h2: ({ children }) => (
    <h2 className="mt-8 mb-3 border-b border-rule pb-1.5 text-[17px] leading-6 font-semibold first:mt-0">{children}</h2>
  ),
  h3: ({ children }) => <h3 className="mt-5 mb-2 text-[15px] leading-6 font-medium first:mt-0">{children}</h3>,
  p: ({ children }) => <p className="my-2.5 leading-[1.75] first:mt-0 last:mb-0">{children}</p>,
  // Task lists are known by the class that the parser gives them; their checkboxes take the place
  // of the dots.
  ul: ({ children, className }) => (
    <ul
      className={cn(
        'my-2.5 flex flex-col gap-1 pl-5 first:mt-0 last:mb-0',
        className?.includes('contains-task-list') ? 'list-none pl-1' : 'list-disc',
      )}
    >
      {children}
    </ul>
  ),
  ol: ({ children, start }) => (
    <ol start={start} className="my-2.5 flex list-decimal flex-col gap-1 pl-6 first:mt-0 last:mb-0">
      {children}
    </ol>
  ),
  // The value comes from listNumbers and has to be passed on: in a list that starts at 3, the
  // second item would otherwise count as 4 where "14." was written.
  li: ({ children, value }) => (
    <li value={value} className="pl-0.5 leading-[1.75] marker:text-muted-foreground">
      {children}
    </li>
  ),
  strong: ({ children }) => <strong className="font-semibold text-foreground">{children}</strong>,
  em: ({ children }) => <em className="text-muted-foreground italic">{children}</em>,
  hr: () => <hr className="my-6 border-t border-rule" />,
  blockquote: ({ children }) => (
    <blockquote className="my-3 border-l-2 border-brand pl-3.5 text-muted-foreground italic first:mt-0 last:mb-0">
      {children}
    </blockquote>
  ),
  a: AnswerLink,
  // Nothing is loaded from an address that a model wrote.
  img: ({ src, alt }) =>
    typeof src === 'string' && src ? <AnswerLink href={src}>{alt || src}</AnswerLink> : <span>{alt}</span>,
  // Code without a language looks the same inside a block as in a sentence, so the block removes
  // its background and padding.
  pre: ({ children }) => (
    <pre className="my-3 overflow-x-auto rounded-card bg-foreground/6 px-3.5 py-3 font-mono text-[13px] leading-5 first:mt-0 last:mb-0 [&_code]:bg-transparent [&_code]:p-0">
      {children}
    </pre>
  ),
  // "language-js" gives "js"; with no such class the language is undefined and the last return
  // applies.
  code: ({ className, children }) => {
    const [, language] = /language-(\w+)/.exec(className ?? '') ?? [];
    // A diagram is drawn from its source, so the children are first joined into one string.
    if (language === 'mermaid') return <MermaidBlock code={childrenToString(children)} />;
    if (language) return <code className={cn('hljs font-mono', className)}>{children}</code>;
    return <code className="rounded bg-foreground/7 px-1 py-0.5 font-mono text-[0.88em]">{children}</code>;
  },
  table: ({ children }) => (
    <div className="my-3 overflow-x-auto first:mt-0 last:mb-0">
      <table className="w-full border-collapse text-body">{children}</table>
    </div>
  ),
  thead: ({ children }) => <thead className="border-b border-border text-muted-foreground">{children}</thead>,
  // The style carries the alignment set in the table's rule, and as an inline style it wins over
  // text-left.
  th: ({ children, style }) => (
    <th style={style} className="px-2.5 py-1.5 text-left font-medium first:pl-0 last:pr-0">
      {children}
    </th>
  ),
  td: ({ children, style }) => (
    <td style={style} className="tnum border-b border-rule px-2.5 py-1.5 first:pl-0 last:pr-0">
      {children}
    </td>
  ),
};
