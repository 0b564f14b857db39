import { memo, type MouseEvent, useMemo } from 'react';
import Markdown from 'react-markdown';
import type { AgentSource } from '#bridge/agent.ts';
import { Boundary } from '#page/components/Boundary.tsx';
import { cn } from '#page/components/classNames.ts';
import { gfm } from '#page/components/gfm.ts';
import { endAddresses, withoutUnseen } from '#page/components/unseenMarks.ts';
import { useLazyPart } from './lazyPart.ts';
import { normalizeChanges, normalizeLineStarts } from './lineStarts.ts';
import { listNumbers } from './listNumbers.ts';
import { markdownComponents } from './markdownComponents.tsx';
import { codeExtension, mathExtension } from './markdownExtensions.ts';
import { normalizeEmphasis } from './normalizeEmphasis.ts';
import { answerAddress, ObservedLinks } from './ObservedLinks.tsx';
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
      remarkPlugins={[gfm, withoutUnseen, listNumbers, ...(math?.remark ?? [])]}
      rehypePlugins={[...(math?.rehype ?? []), ...(code?.rehype ?? [])]}
      components={markdownComponents}
      urlTransform={answerAddress}
    >
      {endAddresses(normalizeEmphasis(normalizeLineStarts(normalizeChanges(source))))}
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
  /** More of it is to come. */
  growing?: boolean;
  /** Takes the web addresses that are clicked; without it they open outside the program. */
  onLinkClick?: ((url: string) => void) | undefined;
  observedLinks?: readonly AgentSource[] | undefined;
}

/**
 * What the agent wrote. HTML in it stays text. A text that can't be laid out is shown as it was written, and takes nothing
 * else with it; while it grows it isn't tried again with every word.
 */
export function MarkdownContent({ growing = false, ...content }: MarkdownContentProps) {
  const { source, className } = content;
  return (
    <Boundary
      resetKey={growing || source}
      fallback={<p className={cn('wrap-anywhere whitespace-pre-wrap', className)}>{source}</p>}
    >
      <MarkdownArticle {...content} />
    </Boundary>
  );
}

function MarkdownArticle({
  source,
  className,
  onLinkClick,
  observedLinks = NONE,
}: Omit<MarkdownContentProps, 'growing'>) {
  const pieces = useMemo(() => splitBlocks(source.trim()), [source]);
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
