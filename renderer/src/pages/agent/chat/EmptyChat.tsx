import { useTranslation } from 'react-i18next';

const STARTERS = ['cost', 'anomaly', 'accounts', 'lastBill'] as const;

/** A new conversation, with questions to begin it. */
export function EmptyChat({ onAsk }: { onAsk: (question: string) => void }) {
  const { t } = useTranslation('agent');
  return (
    <div className="m-auto flex flex-col gap-4 text-center">
      <div>
        <h2 className="text-lg font-semibold">{t('chat.emptyTitle')}</h2>
        <p className="text-muted-foreground">{t('chat.emptyHint')}</p>
      </div>
      <div className="flex flex-wrap justify-center gap-2">
        {STARTERS.map(starter => (
          <button
            key={starter}
            type="button"
            className="rounded-full border border-border px-3 py-1.5 text-[13px] hover:bg-accent"
            onClick={() => onAsk(t(`chat.start.${starter}.prompt`))}
          >
            {t(`chat.start.${starter}.title`)}
          </button>
        ))}
      </div>
    </div>
  );
}
