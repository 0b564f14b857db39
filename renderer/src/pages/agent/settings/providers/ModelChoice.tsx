/*
 * Shows the chosen models as removable chips and, on request, a search for adding more. It keeps
 * no state of its own: the chosen ids, the discovered ids and the search text come from the
 * caller, and changes go back through callbacks. The channel's models, the discovered ones and the
 * chosen ones are merged into the catalogue that ModelSearch filters.
 */
import { Plus, RefreshCw, X } from 'lucide-react';
import { useTranslation } from 'react-i18next';
import type { ProviderChannel } from '#bridge/agent.ts';
import { BareButton } from '#page/components/BareButton.tsx';
import { Badge } from '#page/components/Badge.tsx';
import { Button } from '#page/components/Button.tsx';
import { cn } from '#page/components/classNames.ts';
import { ModelSearch } from './ModelSearch.tsx';

interface ModelChoiceProps {
  channel: ProviderChannel;
  /**
   * The chosen ids, in the order in which the chips appear.
   */
  models: readonly string[];
  /** Ids that the vendor itself has named. */
  discovered: readonly string[];
  /** The one that new conversations take: it can't be removed. */
  usedModel: string | undefined;
  /** Null: the list of further models is closed. */
  search: string | null;
  loading: boolean;
  /**
   * Null closes the search; an empty text opens it with nothing typed.
   */
  onSearch: (search: string | null) => void;
  /**
   * Called both to remove a chip and to add a found model, so the caller must flip whether the id
   * is chosen.
   */
  onToggle: (id: string) => void;
  /**
   * Asks for the vendor's list; its button appears only if the channel can list models.
   */
  onLoad: () => void;
}

/** Which of a vendor's models are offered in conversations. */
export function ModelChoice({
  channel,
  models,
  discovered,
  usedModel,
  search,
  loading,
  onSearch,
  onToggle,
  onLoad,
}: ModelChoiceProps) {
  const { t } = useTranslation('agent');
  const known = new Map(channel.models.map(({ id, label }) => [id, label]));
  // An empty label falls back to the id as well, which is why this is || and not ??.
  const labelOf = (id: string) => known.get(id) || id;
  // Keeps the first place of each id: known a and b, discovered b and c, chosen d give a, b, c, d.
  // The chosen ids belong here so that one typed by hand earlier isn't offered as new again. Empty
  // ids are dropped.
  const catalogue = [...new Set([...known.keys(), ...discovered, ...models])].filter(Boolean);
  return (
    <section className="flex min-w-0 flex-col gap-2">
      <div className="flex min-h-5 items-center justify-between gap-2">
        <h3 className="text-caption font-medium text-muted-foreground">{t('models.available')}</h3>
        {channel.canListModels && (
          <BareButton
            title={t('models.refreshTitle')}
            disabled={loading}
            className="inline-flex items-center gap-1.5 rounded text-caption font-medium text-muted-foreground hover:text-foreground disabled:opacity-50"
            onClick={onLoad}
          >
            <RefreshCw aria-hidden className={cn('size-3.5', loading && 'motion-safe:animate-spin')} />
            {t('models.refresh')}
          </BareButton>
        )}
      </div>
      <div className="flex flex-wrap items-center gap-2">
        {models.length === 0 && <span className="text-muted-foreground">{t('models.noneSelected')}</span>}
        {models.map(id => (
          <span key={id} className="inline-flex h-8 items-center gap-1.5 rounded-control bg-secondary pr-1 pl-2.5">
            <span title={id} className="max-w-50 truncate">
              {labelOf(id)}
            </span>
            {id === usedModel && <Badge variant="info">{t('provider.using')}</Badge>}
            <button
              type="button"
              title={t('models.remove')}
              aria-label={`${t('models.remove')} ${labelOf(id)}`}
              disabled={id === usedModel}
              className="grid size-6 place-items-center rounded text-muted-foreground hover:bg-accent hover:text-foreground disabled:pointer-events-none disabled:opacity-40"
              onClick={() => onToggle(id)}
            >
              <X aria-hidden className="size-3.5" />
            </button>
          </span>
        ))}
        {search === null && (
          <Button size="sm" variant="ghost" onClick={() => onSearch('')}>
            <Plus aria-hidden />
            {t('models.add')}
          </Button>
        )}
      </div>
      {search !== null && (
        <ModelSearch
          search={search}
          onSearch={onSearch}
          catalogue={catalogue}
          isChosen={id => models.includes(id)}
          labelOf={labelOf}
          onAdd={id => {
            // This toggle can only add: ModelSearch leaves chosen ids out of its rows and offers
            // typed text only if the catalogue, which holds all chosen ids, lacks it.
            onToggle(id);
            // Empty rather than null, so the search stays open for another model.
            onSearch('');
          }}
        />
      )}
    </section>
  );
}
