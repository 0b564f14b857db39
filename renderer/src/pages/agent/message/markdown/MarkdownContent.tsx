import { memo, type MouseEvent, useMemo } from 'react';
import Markdown from 'react-markdown';
import remarkGfm from 'remark-gfm';
import type { AgentSource } from '#bridge/agent.ts';
import { cn } from '#page/components/classNames.ts';
import { useLazyPart } from './lazyPart.ts';
import { markdownComponents } from './markdownComponents.tsx';
import { codeExtension, mathExtension } from './markdownExtensions.ts';
import { normalizeStrongLabels } from './normalizeStrongLabels.ts';
import { ObservedLinks } from './ObservedLinks.tsx';
import { splitBlocks } from './splitBlocks.ts';
import { usePaced } from './usePaced.ts';

const NAMED_CODE = /(?:`{3}|~{3})\s*\w/;
const NONE: readonly AgentSource[] = [];

/** While an answer grows, only its last piece changes. */
const MarkdownPiece = memo(function MarkdownPiece({ source }: { source: string }) {
  return <MarkdownText source={usePaced(source)} />;
});

const MarkdownText = memo(function MarkdownText({ source }: { source: string }) {
  const math = useLazyPart(mathExtension, source.includes('$$'));
  const code = useLazyPart(codeExtension, NAMED_CODE.test(source));
  return (
    <Markdown
      remarkPlugins={[remarkGfm, ...(math?.remark ?? [])]}
      rehypePlugins={[...(math?.rehype ?? []), ...(code?.rehype ?? [])]}
      components={markdownComponents}
    >
      {source}
    </Markdown>
  );
});

/**
 * What is off screen of a long answer is neither laid out nor painted while it grows. A formula that is too wide
 * scrolls by itself.
 */
const look = cn(
  'min-w-0 wrap-break-word [&>*]:[contain-intrinsic-size:auto_3rem] [&>*]:[content-visibility:auto]',
  '[&_.katex-display]:overflow-x-auto [&_.katex-display]:overflow-y-hidden [&_.katex-display]:py-1',
);

interface MarkdownContentProps {
  source: string;
  className?: string;
  /** Takes the web addresses that are clicked; without it they open outside the program. */
  onLinkClick?: ((url: string) => void) | undefined;
  observedLinks?: readonly AgentSource[] | undefined;
}

/** What the agent wrote. HTML in it stays text. */
export function MarkdownContent({ source, className, onLinkClick, observedLinks = NONE }: MarkdownContentProps) {
  const pieces = useMemo(() => splitBlocks(normalizeStrongLabels(source.trim())), [source]);
  const interceptLink = (event: MouseEvent) => {
    const address = (event.target as Element).closest('a')?.getAttribute('href');
    if (!onLinkClick || !address || !/^https?:\/\//i.test(address)) return;
    event.preventDefault();
    onLinkClick(address);
  };
  return (
    <ObservedLinks value={observedLinks}>
      {/* The keyboard clicks a link too. */}
      {/* oxlint-disable-next-line jsx-a11y/click-events-have-key-events, jsx-a11y/no-noninteractive-element-interactions */}
      <article className={cn(look, className)} onClick={interceptLink}>
        {pieces.map((piece, index) => (
          <MarkdownPiece key={index} source={piece} />
        ))}
      </article>
    </ObservedLinks>
  );
}
