/*
 * Lists the sources of an answer as a numbered, foldable section that starts closed. Each entry is
 * a link if it has a url and plain text otherwise, with an optional detail below it.
 */
import { Database, Link2 } from 'lucide-react';
import { memo } from 'react';
import { useTranslation } from 'react-i18next';
import type { AgentSource } from '#bridge/agent.ts';
import { TraceSection } from './TraceSection.tsx';

interface AgentSourcesProps {
  /**
   * Ids serve as React keys, so they have to be unique within the list. The numbers shown come
   * from the position: the first entry, at index 0, reads "1.".
   */
  sources: readonly AgentSource[];
  onBrowse?: ((url: string) => void) | undefined;
}

/** Which data and pages the agent read for its answer. */
export const AgentSources = memo(function AgentSources({ sources, onBrowse }: AgentSourcesProps) {
  const { t } = useTranslation('agent');
  // AgentActivity leaves this section out for an empty list already; the check keeps the rule for
  // other callers as well.
  if (!sources.length) return null;
  return (
    <TraceSection
      mark={{ Icon: Link2 }}
      title={t('chat.trace.sources')}
      note={t('chat.trace.count', { count: sources.length })}
    >
      <div className="py-1 text-caption">
        <p className="opacity-80">{t('chat.trace.sourceHint')}</p>
        <ol className="mt-1 flex flex-col gap-1">
          {sources.map(({ id, kind, title, url, detail }, index) => {
            // Kinds other than 'qan' share the link icon, including those without a url.
            const Icon = kind === 'qan' ? Database : Link2;
            return (
              <li key={id} className="flex gap-1.5">
                <span className="tnum shrink-0">{`${index + 1}.`}</span>
                <Icon aria-hidden className="mt-px size-3.5 shrink-0" />
                <div className="min-w-0">
                  {url ? (
                    <a
                      href={url}
                      target="_blank"
                      rel="noopener noreferrer"
                      className="text-foreground underline-offset-3 hover:underline"
                      onClick={event => {
                        // Without a handler the click keeps its normal effect and `target` opens a
                        // new window. With one, the default has to be prevented, or the page would
                        // be opened twice. The href stays in both cases, so the entry remains a
                        // real link for the keyboard and for copying.
                        if (!onBrowse) return;
                        event.preventDefault();
                        onBrowse(url);
                      }}
                    >
                      {title}
                    </a>
                  ) : (
                    <span className="text-foreground">{title}</span>
                  )}
                  {detail && <p className="break-all">{detail}</p>}
                </div>
              </li>
            );
          })}
        </ol>
      </div>
    </TraceSection>
  );
});
