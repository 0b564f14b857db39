/*
 * Shows an account as its provider's logo beside its name and id, both cut off when too long.
 */
import { ProviderLogo } from '#page/components/ProviderLogo.tsx';

interface AccountCellProps {
  provider: string;
  name: string | undefined;
  id: string;
}

/**
 * Without a name the id fills the first line too, so it appears twice.
 */
export function AccountCell({ provider, name, id }: AccountCellProps) {
  return (
    <span className="flex items-center gap-2.5">
      <ProviderLogo type={provider} size="xs" />
      <span className="flex max-w-[150px] min-w-0 flex-col leading-4">
        <span className="truncate font-medium" title={name}>
          {name || id}
        </span>
        <span className="truncate text-[11px] text-muted-foreground" title={id}>
          {id}
        </span>
      </span>
    </span>
  );
}
