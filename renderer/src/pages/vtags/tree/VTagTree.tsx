import { ChevronRight, PanelLeftClose, Plus, Search } from 'lucide-react';
import { useState } from 'react';
import { useTranslation } from 'react-i18next';
import type { VTagKey } from '#page/api/VtService.ts';
import { cn } from '#page/components/classNames.ts';
import { IconButton } from '#page/components/IconButton.tsx';
import { Input } from '#page/components/Input.tsx';
import { KeyRow } from './KeyRow.tsx';
import { searchKeys } from './searchKeys.ts';
import { ValueList } from './ValueList.tsx';

interface VTagTreeProps {
  vTags: readonly VTagKey[];
  activeKeyId: string;
  activeValueId: string | undefined;
  onSelectKey: (keyId: string) => void;
  onSelectValue: (keyId: string, valueId: string) => void;
  onCreate: () => void;
  onFold: () => void;
  state: TreeState;
  loading: boolean;
}

/** Outlives the tree, which may fold to a rail meanwhile. */
export function useTreeState(activeKeyId: string) {
  const [search, setSearch] = useState('');
  const [open, setOpen] = useState<ReadonlySet<string>>(new Set());
  // A key opens when it becomes the active one, wherever it was chosen, and only the user folds it up again.
  const [last, setLast] = useState('');
  if (last !== activeKeyId) {
    setLast(activeKeyId);
    setOpen(open.union(new Set([activeKeyId])));
  }
  return { search, setSearch, open, setOpen };
}

type TreeState = ReturnType<typeof useTreeState>;

/** All keys with their values. */
export function VTagTree({
  vTags,
  activeKeyId,
  activeValueId,
  onSelectKey,
  onSelectValue,
  onCreate,
  onFold,
  state: { search, setSearch, open, setOpen },
  loading,
}: VTagTreeProps) {
  const { t } = useTranslation('vt');
  const found = searchKeys(vTags, search);
  return (
    <aside aria-label={t('title')} className="flex w-[260px] shrink-0 flex-col border-r border-border">
      <div className="flex h-10 shrink-0 items-center justify-between border-b border-border pr-2 pl-4">
        <h2 className="truncate font-semibold">{t('title')}</h2>
        <span className="flex">
          <IconButton label={t('newKey')} onClick={onCreate}>
            <Plus aria-hidden />
          </IconButton>
          <IconButton label={t('collapseKeys')} onClick={onFold}>
            <PanelLeftClose aria-hidden />
          </IconButton>
        </span>
      </div>
      <div className="relative shrink-0 px-3 pt-3 pb-2">
        <Search aria-hidden className="pointer-events-none absolute top-5 left-5.5 size-4 text-muted-foreground" />
        <Input
          value={search}
          aria-label={t('tree.search')}
          placeholder={t('tree.search')}
          className="h-8 pl-9"
          onChange={event => setSearch(event.target.value)}
        />
      </div>
      <nav aria-label={t('title')} className="min-h-0 flex-1 overflow-y-auto px-3 pb-3">
        {found.length === 0 && !loading && (
          <p className="px-2 py-4 text-center text-muted-foreground">
            {t(vTags.length ? 'tree.noResults' : 'empty.title')}
          </p>
        )}
        {found.map(({ vTag, index, values }) => {
          const isOpen = search.trim() !== '' || open.has(vTag.keyId);
          return (
            <div key={vTag.keyId}>
              <div className="flex items-center">
                <button
                  type="button"
                  aria-label={vTag.key}
                  aria-expanded={isOpen}
                  className="grid size-5 shrink-0 place-items-center text-muted-foreground hover:text-foreground"
                  onClick={() => setOpen(open.symmetricDifference(new Set([vTag.keyId])))}
                >
                  <ChevronRight
                    aria-hidden
                    className={cn('size-3.5 transition-transform duration-150', isOpen && 'rotate-90')}
                  />
                </button>
                <KeyRow
                  vTag={vTag}
                  index={index}
                  active={vTag.keyId === activeKeyId && !activeValueId}
                  onSelect={() => onSelectKey(vTag.keyId)}
                />
              </div>
              {isOpen && (
                <ValueList
                  vTag={vTag}
                  shown={values}
                  activeValueId={activeValueId}
                  onSelect={valueId => onSelectValue(vTag.keyId, valueId)}
                />
              )}
            </div>
          );
        })}
      </nav>
    </aside>
  );
}
