import type { ProvAccount } from '#common/accountRecords.ts';
import { ProviderLogo } from '#page/components/ProviderLogo.tsx';
import { ScopeSwitcherButton } from '#page/components/ScopeSwitcherButton.tsx';

/** Says whose usage is shown. */
export function AccountScope({ account, slim = false }: { account: ProvAccount; slim?: boolean }) {
  return (
    <ScopeSwitcherButton
      slim={slim}
      className="w-full"
      logo={<ProviderLogo type={account.type} />}
      name={account.name || account.id}
      subtitle={account.id}
      reseller={Boolean(account.ext?.fromReseller)}
    />
  );
}
