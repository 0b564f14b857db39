import type { ProvAccount, ProviderDef } from '#common/accountRecords.ts';
import type { AsyncData } from '#page/api/useAsyncData.ts';
import { AccountExtSection } from './AccountExtSection.tsx';
import { AccountInfoSection } from './AccountInfoSection.tsx';
import { AccountKeySection } from './AccountKeySection.tsx';
import { DeleteAccountSection } from './DeleteAccountSection.tsx';
import { PermissionCheckSection } from './PermissionCheckSection.tsx';
import type { SectionId } from './sections.ts';

interface AccountSectionProps {
  id: SectionId;
  account: ProvAccount;
  providerDefs: AsyncData<ProviderDef[]>;
  onDeleted: () => void;
}

/** Whatever a section saves, the page reads the account again, as it does after every write. */
export function AccountSection({ id, account, providerDefs, onDeleted }: AccountSectionProps) {
  switch (id) {
    case 'info':
      return <AccountInfoSection account={account} />;
    case 'key':
      return <AccountKeySection account={account} providerDefs={providerDefs} />;
    case 'perm':
      return <PermissionCheckSection account={account} />;
    case 'ext':
      return <AccountExtSection account={account} />;
    case 'delete':
      return <DeleteAccountSection account={account} onDeleted={onDeleted} />;
  }
}
