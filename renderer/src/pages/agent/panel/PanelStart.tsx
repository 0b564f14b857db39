/*
 * Fills the panel's chat while it is empty, with a hint and a button for each starter. A click
 * passes the translated question to `onDraft` and sends nothing itself; what happens to the draft
 * is up to the chat.
 */
import { ChartColumn, Lightbulb, Sparkles, TriangleAlert } from 'lucide-react';
import { useTranslation } from 'react-i18next';
import type { EmptyStateProps } from '../chat/AgentChatProps.ts';

/**
 * Each key is part of the names of three texts: "cost" leads to `chat.start.cost.title`,
 * `chat.start.cost.detail` and `chat.start.cost.prompt`. Another starter therefore needs all three
 * in every language, and the order here is the order on screen.
 */
const STARTERS = [
  { key: 'cost', Icon: ChartColumn },
  { key: 'anomaly', Icon: TriangleAlert },
  { key: 'optimization', Icon: Lightbulb },
] as const;

/** A new conversation about the page, with questions to begin it. */
export function PanelStart({ onDraft }: EmptyStateProps) {
  const { t } = useTranslation('agent');
  return (
    <div className="m-auto flex w-full flex-col items-center gap-1 py-6 text-center">
      <Sparkles aria-hidden className="mb-2 size-6 text-brand" />
      <h2 className="text-title font-semibold">{t('panel.emptyTitle')}</h2>
      <p className="max-w-72 text-muted-foreground">{t('panel.emptyHint')}</p>
      <div className="mt-4 flex w-full flex-col gap-2">
        {STARTERS.map(({ key, Icon }) => (
          <button
            key={key}
            type="button"
            className="flex items-center gap-3 rounded-card border border-border bg-card px-3 py-2.5 text-left transition-colors duration-150 hover:bg-accent"
            onClick={() => onDraft(t(`chat.start.${key}.prompt`))}
          >
            <Icon aria-hidden className="size-4 shrink-0 text-muted-on-shell" />
            <span className="min-w-0">
              <span className="block font-medium">{t(`chat.start.${key}.title`)}</span>
              <span className="block text-caption text-muted-foreground">{t(`chat.start.${key}.detail`)}</span>
            </span>
          </button>
        ))}
      </div>
    </div>
  );
}
