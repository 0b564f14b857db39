import { ProviderLogo } from '#page/components/ProviderLogo.tsx';
import { providerName } from '#page/config/providers.ts';

/** A provider by its mark and name, in one line. */
export function ProviderOption({ provider }: { provider: string }) {
  return (
    <span className="flex min-w-0 items-center gap-2">
      <ProviderLogo type={provider} size="xs" />
      <span className="truncate">{providerName(provider)}</span>
    </span>
  );
}
