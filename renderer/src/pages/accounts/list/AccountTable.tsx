import type { ReactNode } from 'react';
import { useTranslation } from 'react-i18next';
import { Link, useNavigate } from 'react-router';
import type { ProvAccount } from '#common/accountRecords.ts';
import { cn } from '#page/components/classNames.ts';
import { CurrencyFlag } from '#page/components/CurrencyFlag.tsx';
import { ProviderLogo } from '#page/components/ProviderLogo.tsx';
import { useCutTextTitle } from '#page/components/table/useCutTextTitle.ts';
import { useOverflowMode } from '#page/components/useOverflowMode.ts';
import { locationLabel, providerName } from '#page/config/providers.ts';
import { accountGroupLabel } from '../parts/accountGroupLabel.ts';
import { formatDateCell } from '../parts/formatDateCell.ts';
import { AccountListCronToggle } from './AccountListCronToggle.tsx';

interface AccountColumn {
  /** Its text under `account:columns`. */
  id: string;
  /** The column without one takes what the others leave. */
  width?: string;
  cell: (account: ProvAccount) => ReactNode;
  align?: 'right';
}

const name = (compact: boolean): AccountColumn => ({
  id: 'name',
  cell: account => (
    <div className="flex items-center gap-3">
      <ProviderLogo type={account.type} />
      <div className="min-w-0">
        <Link to={`/accounts/${account.id}`} className="block truncate rounded-[3px] font-medium">
          {account.name}
        </Link>
        <div className="truncate font-mono text-[11px] leading-4 text-muted-foreground">{account.id}</div>
        {compact && <div className="truncate text-caption text-muted-foreground">{providerName(account.type)}</div>}
      </div>
    </div>
  ),
});
const autoSync: AccountColumn = {
  id: 'cron',
  // The longest word of its head has room in every language.
  width: '148px',
  align: 'right',
  cell: account => <AccountListCronToggle account={account} />,
};

const COMPACT: readonly AccountColumn[] = [
  name(true),
  { id: 'type', width: '32%', cell: ({ type }) => providerName(type) },
  autoSync,
];
const FULL: readonly AccountColumn[] = [
  name(false),
  { id: 'region', width: '10%', cell: ({ location }) => (location ? locationLabel(location) : '—') },
  { id: 'currency', width: '9%', cell: ({ currency }) => <CurrencyFlag currency={currency} /> },
  {
    id: 'defaultGroupBy',
    width: '15%',
    cell: ({ defaultGroupBy }) => (defaultGroupBy ? accountGroupLabel(defaultGroupBy) : '—'),
  },
  { id: 'createdAt', width: '11.5%', align: 'right', cell: ({ createdAt }) => formatDateCell(createdAt) },
  { id: 'updatedAt', width: '11.5%', align: 'right', cell: ({ updatedAt }) => formatDateCell(updatedAt) },
  autoSync,
];

/** The width in pixels from which all columns have room. */
const FULL_WIDTH = 900;

const cellLook = ({ align }: AccountColumn) =>
  cn('overflow-hidden text-ellipsis px-3 first:pl-4 last:pr-4', align === 'right' ? 'tnum text-right' : 'text-left');

export function AccountTable({ accounts }: { accounts: readonly ProvAccount[] }) {
  const { t } = useTranslation('account');
  const navigate = useNavigate();
  const { ref, compact } = useOverflowMode(FULL_WIDTH);
  const columns = compact ? COMPACT : FULL;
  return (
    <div ref={ref}>
      <table className="w-full table-fixed border-separate border-spacing-0" {...useCutTextTitle()}>
        <thead>
          <tr className="h-7 text-[11px] leading-4 tracking-[0.04em] text-muted-foreground uppercase">
            {columns.map(column => (
              <th
                key={column.id}
                style={{ width: column.width }}
                className={cn(cellLook(column), 'py-1.5 align-bottom font-medium')}
              >
                {t(`columns.${column.id}`)}
              </th>
            ))}
          </tr>
        </thead>
        <tbody>
          {accounts.map(account => (
            <tr
              key={account.id}
              className="h-13 cursor-pointer hover:bg-accent/55"
              onClick={event => {
                // The name is a link of its own, for the keyboard.
                if ((event.target as Element).closest('a, [data-no-row-click]')) return;
                void navigate(`/accounts/${account.id}`);
              }}
            >
              {columns.map(column => (
                <td
                  key={column.id}
                  data-no-row-click={column === autoSync || undefined}
                  className={cn(cellLook(column), 'border-t border-rule py-1.5 whitespace-nowrap')}
                >
                  {column.cell(account)}
                </td>
              ))}
            </tr>
          ))}
        </tbody>
      </table>
    </div>
  );
}
