/*
 * Fills a conversation that has no content, in one of three ways: a hint to set up an engine, the
 * caller's own component, or the built-in starters. The choice is made on every draw from the
 * props alone. A starter is only drafted through `onDraft`; sending is left to the user. The
 * transcript also places this below an answer that failed for want of an engine.
 */
import { Bot } from 'lucide-react';
import { useTranslation } from 'react-i18next';
import { Button } from '#page/components/Button.tsx';
import { AiProviderLogo } from '../engines/AiProviderLogo.tsx';
import type { AgentChatProps, EmptyStateProps } from './AgentChatProps.ts';
import { Empty, EmptyContent, EmptyDescription, EmptyHeader, EmptyMedia, EmptyTitle } from './primitives/Empty.tsx';
import { STARTER_ACTIONS, STARTER_SHORTCUTS } from './starters.ts';

/** The same in every language. */
const AGENT_TITLE = 'TESVO Agent';

/**
 * The picked props are optional in `AgentChatProps`, while `onDraft` is required, so the starters
 * can call it without a check.
 */
type EmptyChatProps = Pick<
  AgentChatProps,
  'noEngine' | 'onOpenSettings' | 'engineLogo' | 'starterScope' | 'EmptyState'
> &
  EmptyStateProps;

/** A new conversation: where to begin, or what is missing for that. */
export function EmptyChat({ noEngine, onOpenSettings, engineLogo, starterScope, EmptyState, onDraft }: EmptyChatProps) {
  const { t } = useTranslation('agent');
  // Comes before the caller's `EmptyState`: without an engine, a question drafted there could not
  // be answered.
  if (noEngine) {
    // The engine's mark stands here when its id is known, else a general icon. The button leads to
    // the settings, where the caller decides what opens.
    return (
      <Empty>
        <EmptyHeader>
          <EmptyMedia variant="icon">
            {engineLogo ? <AiProviderLogo logo={engineLogo} className="size-6" /> : <Bot aria-hidden />}
          </EmptyMedia>
          <EmptyTitle>{t('chat.noEngineTitle')}</EmptyTitle>
          <EmptyDescription>{t('chat.noEngineHint')}</EmptyDescription>
        </EmptyHeader>
        <EmptyContent>
          <Button size="sm" onClick={onOpenSettings}>
            {t('chat.noEngineCta')}
          </Button>
        </EmptyContent>
      </Empty>
    );
  }
  // The caller's component replaces everything below, including the engine mark and the
  // `starterScope` label, and is given nothing but `onDraft`.
  if (EmptyState) return <EmptyState onDraft={onDraft} />;
  // The named container makes the cards follow the width of this block, not of the window: three
  // columns from 640px, one below that, as in a narrow panel. Every key in the two starter lists
  // needs a `title` and a `prompt` under `chat.start`, and the cards need a `detail` as well. The
  // prompt may differ from the title: the title is what is read on the button, the prompt is what
  // lands in the input.
  return (
    <Empty className="@container/starters gap-6 px-0">
      <EmptyHeader>
        <span className="flex items-center gap-2 text-muted-on-shell">
          {engineLogo ? (
            <AiProviderLogo logo={engineLogo} className="size-5" />
          ) : (
            <Bot aria-hidden className="size-4" />
          )}
          {AGENT_TITLE}
        </span>
        <EmptyTitle className="font-semibold">{t('chat.emptyTitle')}</EmptyTitle>
        <EmptyDescription>{t('chat.emptyHint')}</EmptyDescription>
        {starterScope && (
          <span className="max-w-full truncate rounded-full bg-secondary px-2.5 py-0.5 text-caption">
            {starterScope}
          </span>
        )}
      </EmptyHeader>
      <div className="grid w-full gap-3 @min-[640px]/starters:grid-cols-3">
        {STARTER_ACTIONS.map(({ key, Icon }) => (
          <button
            key={key}
            type="button"
            className="flex flex-col items-start rounded-card border border-border bg-card px-4 py-3.5 text-left transition-colors duration-150 hover:bg-accent"
            onClick={() => onDraft(t(`chat.start.${key}.prompt`))}
          >
            <Icon aria-hidden className="mb-3 size-4 text-muted-on-shell" />
            <span className="font-medium">{t(`chat.start.${key}.title`)}</span>
            <span className="text-caption text-muted-foreground">{t(`chat.start.${key}.detail`)}</span>
          </button>
        ))}
      </div>
      <div className="flex flex-wrap items-center justify-center gap-2 text-muted-foreground">
        <span className="mr-1">{t('chat.start.alsoAsk')}</span>
        {STARTER_SHORTCUTS.map(key => (
          <button
            key={key}
            type="button"
            className="rounded-full border border-border px-3 py-1 text-foreground transition-colors duration-150 hover:bg-accent"
            onClick={() => onDraft(t(`chat.start.${key}.prompt`))}
          >
            {t(`chat.start.${key}.title`)}
          </button>
        ))}
      </div>
    </Empty>
  );
}
