import { ChevronRight } from 'lucide-react';
import { useNavigate } from 'react-router';
import type { ProvAccount } from '#common/accountRecords.ts';
import { ProviderLogo } from '#page/components/ProviderLogo.tsx';

/** The accounts in a window too narrow for a table. */
export function AccountCardList({ accounts }: { accounts: readonly ProvAccount[] }) {
  const navigate = useNavigate();
  return (
    <ul className="flex flex-col gap-2 p-3">
      {accounts.map(({ id, name, type }) => (
        <li key={id}>
          <button
            type="button"
            onClick={() => void navigate(`/accounts/${id}`)}
            className="flex w-full items-center gap-3 rounded-card border border-border px-3 py-2.5 text-left hover:bg-accent/55"
          >
            <ProviderLogo type={type} />
            <span className="min-w-0 flex-1">
              <span className="block font-medium wrap-anywhere">{name}</span>
              <span className="block truncate font-mono text-[11px] leading-4 text-muted-foreground">{id}</span>
            </span>
            <ChevronRight aria-hidden className="size-4 shrink-0 text-muted-foreground" />
          </button>
        </li>
      ))}
    </ul>
  );
}
