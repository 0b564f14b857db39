import { ProviderLogo } from '#page/components/ProviderLogo.tsx';

interface AccountNameProps {
  type: string | null | undefined;
  name: string | undefined;
  id: string;
}

export function AccountName({ type, name, id }: AccountNameProps) {
  return (
    <span className="flex min-w-0 items-center gap-2.5 text-left leading-4">
      <ProviderLogo type={type ?? null} />
      <span className="min-w-0">
        <span className="block truncate font-medium">{name || id}</span>
        <span className="block truncate font-mono text-[11px] text-muted-foreground">{id}</span>
      </span>
    </span>
  );
}
