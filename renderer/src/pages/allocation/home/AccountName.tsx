import { ProviderLogo } from '#page/components/ProviderLogo.tsx';

interface AccountNameProps {
  type?: string | undefined;
  name: string;
  id: string;
}

/** An account in a list: its provider, its name, its id. */
export function AccountName({ type, name, id }: AccountNameProps) {
  return (
    <span className="flex min-w-0 items-center gap-2.5">
      <ProviderLogo type={type} />
      <span className="min-w-0 text-left">
        <span title={name} className="block truncate leading-5 font-medium">
          {name}
        </span>
        <span title={id} className="block truncate font-mono text-[11px] leading-4 text-muted-foreground">
          {id}
        </span>
      </span>
    </span>
  );
}
