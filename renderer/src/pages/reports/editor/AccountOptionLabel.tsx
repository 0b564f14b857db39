import { Badge } from '#page/components/Badge.tsx';
import { ProviderLogo } from '#page/components/ProviderLogo.tsx';
import type { SearchableSelectOption } from '#page/components/SearchableSelect.tsx';
import { providerName } from '#page/config/providers.ts';

interface AccountOption {
  /** What choosing it means. */
  value: string;
  id: string;
  name: string;
  type: string;
}

export const accountSearchText = ({ name, id, type }: Omit<AccountOption, 'value'>) =>
  [name, id, providerName(type)].join(' ').toLowerCase();

/** An account in a picker. */
export function reportAccountOption({ value, ...account }: AccountOption): SearchableSelectOption {
  const { id, name, type } = account;
  const mono = 'font-mono text-[11px] leading-4 text-muted-on-shell';
  return {
    value,
    searchText: accountSearchText(account),
    triggerLabel: (
      <span className="flex min-w-0 items-center gap-2.5">
        <ProviderLogo type={type} size="xs" />
        <span className="truncate">{name || id}</span>
        {name && <span className={`truncate ${mono}`}>{id}</span>}
      </span>
    ),
    label: (
      <span className="flex min-w-0 items-center gap-2.5">
        <ProviderLogo type={type} />
        <span className="min-w-0 flex-1">
          <span className="block truncate">{name || id}</span>
          <span className={`block truncate ${mono}`}>{id}</span>
        </span>
        <Badge variant="secondary">{providerName(type)}</Badge>
      </span>
    ),
  };
}
