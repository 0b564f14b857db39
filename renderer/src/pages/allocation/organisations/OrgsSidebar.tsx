import { Plus, RefreshCw, Search } from 'lucide-react';
import { useState } from 'react';
import { useTranslation } from 'react-i18next';
import { useOwnDomains } from '#page/api/useOwnDomains.ts';
import { cn } from '#page/components/classNames.ts';
import { IconButton } from '#page/components/IconButton.tsx';
import { Input } from '#page/components/Input.tsx';
import { TreeLoading } from '#page/components/tree/TreeLoading.tsx';
import { TreeReadError } from '#page/components/tree/TreeReadError.tsx';
import { CreateDomainDialog } from './CreateDomainDialog.tsx';
import { OrgUnitsTree } from './OrgUnitsTree.tsx';

/** The user's organisations with their cost centres. */
export function OrgsSidebar({ activeDomainId }: { activeDomainId: string }) {
  const { t } = useTranslation('bills');
  const { data: domains, loading, refreshing, error, refresh } = useOwnDomains();
  const [search, setSearch] = useState('');
  const [creating, setCreating] = useState(false);
  const query = search.trim().toLowerCase();
  const shown = (domains ?? []).filter(({ name }) => name.toLowerCase().includes(query));
  return (
    <>
      <div className="flex shrink-0 items-center gap-1 px-3 pt-3 pb-2">
        <div className="relative min-w-0 flex-1">
          <Search
            aria-hidden
            className="pointer-events-none absolute top-1/2 left-2.5 size-3.5 -translate-y-1/2 text-muted-foreground"
          />
          <Input
            value={search}
            aria-label={t('allocation.searchDomain')}
            placeholder={t('allocation.searchDomain')}
            className="h-8 pl-8"
            onChange={event => setSearch(event.target.value)}
          />
        </div>
        <IconButton label={t('allocation.createDomain')} onClick={() => setCreating(true)}>
          <Plus aria-hidden />
        </IconButton>
        <IconButton label={t('allocation.refreshDomains')} disabled={refreshing} onClick={() => void refresh()}>
          <RefreshCw aria-hidden className={cn(refreshing && 'animate-spin')} />
        </IconButton>
      </div>
      <nav aria-label={t('allocation.switchDomain')} className="min-h-0 flex-1 overflow-y-auto px-3 pb-3">
        {loading && <TreeLoading rows={4} />}
        {error && <TreeReadError error={error} onRetry={refresh} />}
        {shown.map(domain => (
          <OrgUnitsTree key={domain.id} domain={domain} active={domain.id === activeDomainId} />
        ))}
        {query && shown.length === 0 && !loading && !error && (
          <p className="px-2 py-4 text-center text-muted-foreground">{t('allocation.noDomainMatch')}</p>
        )}
      </nav>
      <CreateDomainDialog open={creating} onClose={() => setCreating(false)} />
    </>
  );
}
