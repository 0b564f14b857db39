import { useState } from 'react';
import { useTranslation } from 'react-i18next';
import type { AgentSource } from '#bridge/agent.ts';
import { cn } from '#page/components/classNames.ts';
import { MarkdownContent } from './markdown/MarkdownContent.tsx';
import { splitBlocks } from './markdown/splitBlocks.ts';

/** A finished answer of more characters is folded. */
const LONG = 1200;
/** So many characters fill what a folded answer shows. */
const VISIBLE = 4000;

/** The pieces of an answer that are seen while it is folded: the rest needn't be drawn. */
function beginning(source: string): string {
  if (source.length <= VISIBLE) return source;
  let length = 0;
  const pieces = splitBlocks(source);
  const end = pieces.findIndex(piece => (length += piece.length) > VISIBLE);
  return pieces.slice(0, end + 1).join('');
}

interface AnswerTextProps {
  source: string;
  /** It is still being written. */
  live: boolean;
  onBrowse?: ((url: string) => void) | undefined;
  /** What the agent opened for it. */
  observedLinks?: readonly AgentSource[] | undefined;
}

export function AnswerText({ source, live, onBrowse, observedLinks }: AnswerTextProps) {
  const { t } = useTranslation('agent');
  const [expanded, setExpanded] = useState(false);
  const isLong = !live && source.length > LONG;
  const isFolded = isLong && !expanded;
  return (
    <div>
      <div className={cn(isFolded && 'relative max-h-90 overflow-hidden')}>
        <MarkdownContent
          className="text-[15px]"
          source={isFolded ? beginning(source) : source}
          growing={live}
          onLinkClick={onBrowse}
          observedLinks={observedLinks}
        />
        {/* Counted from above, it leaves an answer that ends earlier alone. */}
        {isFolded && (
          <div className="pointer-events-none absolute inset-x-0 top-74 h-16 bg-linear-to-t from-(--ground) to-transparent" />
        )}
      </div>
      {isLong && (
        <button
          type="button"
          aria-expanded={expanded}
          className="mt-1.5 font-medium text-brand hover:underline"
          onClick={() => setExpanded(!expanded)}
        >
          {t(expanded ? 'chat.activity.collapse' : 'chat.activity.expand')}
        </button>
      )}
    </div>
  );
}
