import { Plus } from 'lucide-react';
import { useState } from 'react';
import { useTranslation } from 'react-i18next';
import { Button } from '#page/components/Button.tsx';
import { Identity } from '#page/components/Identity.tsx';
import { Input } from '#page/components/Input.tsx';
import { moveWithArrows, PickerRow, takesMarked } from '#page/components/pickerParts.tsx';
import { Popover, PopoverContent, PopoverTrigger } from '#page/components/Popover.tsx';
import { ProviderLogo } from '#page/components/ProviderLogo.tsx';
import { focusAtOnce } from '#page/components/focusAtOnce.ts';
import { providerName } from '#page/config/providers.ts';
import { type AccountBillStatus, statusKey } from './accountInfo.ts';

interface JoinAccountProps {
  /** The accounts that don't belong to the organisation yet. */
  others: readonly AccountBillStatus[];
  onJoin: (account: AccountBillStatus) => unknown;
}

export function JoinAccount({ others, onJoin }: JoinAccountProps) {
  const { t } = useTranslation('bills');
  const [open, setOpen] = useState(false);
  const [search, setSearch] = useState('');
  const query = search.trim().toLowerCase();
  const found = others.filter(({ accountName, accountId, accountType = '' }) =>
    [accountName, accountId, accountType, providerName(accountType)].some(text => text.toLowerCase().includes(query)),
  );
  const change = (next: boolean) => {
    setOpen(next);
    if (!next) setSearch('');
  };
  return (
    <Popover open={open} onOpenChange={change}>
      {/* A disabled button tells the pointer nothing. */}
      <span title={others.length === 0 ? t('allocation.edit.allJoined') : undefined}>
        <PopoverTrigger asChild>
          <Button size="sm" disabled={others.length === 0}>
            <Plus aria-hidden />
            {t('allocation.edit.joinAccount')}
          </Button>
        </PopoverTrigger>
      </span>
      <PopoverContent align="end" className="flex w-72 flex-col" onKeyDown={moveWithArrows}>
        <div className="px-3 pt-2.5 text-caption text-muted-foreground">{t('allocation.edit.pickJoin')}</div>
        <div className="p-2">
          <Input
            {...takesMarked}
            ref={focusAtOnce}
            value={search}
            aria-label={t('common:select.searchAccount')}
            placeholder={t('common:select.searchAccount')}
            className="h-8"
            onChange={event => setSearch(event.target.value)}
          />
        </div>
        <div className="max-h-72 overflow-y-auto px-1.5 pb-1.5">
          {found.map((account, place) => (
            <PickerRow
              key={statusKey(account)}
              marked={query !== '' && place === 0}
              className="gap-2 py-1.5"
              onClick={() => {
                change(false);
                void onJoin(account);
              }}
            >
              <span className="min-w-0 flex-1">
                <Identity
                  mark={<ProviderLogo type={account.accountType} />}
                  name={account.accountName || account.accountId}
                  id={account.accountId}
                />
              </span>
              <Plus aria-hidden className="size-4 shrink-0 text-muted-foreground" />
            </PickerRow>
          ))}
          {found.length === 0 && (
            <p className="py-4 text-center text-muted-foreground">{t('common:select.noAccountMatch')}</p>
          )}
        </div>
      </PopoverContent>
    </Popover>
  );
}
