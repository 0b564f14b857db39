import { CalendarClock } from 'lucide-react';
import { useTranslation } from 'react-i18next';
import type { ProvAccount, ProviderDef } from '#common/accountRecords.ts';
import type { AsyncData } from '#page/api/useAsyncData.ts';
import { AccountCronSection } from '#page/pages/sync/index.ts';
import { Section } from '../parts/Section.tsx';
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
  const { t } = useTranslation('account');
  switch (id) {
    case 'info':
      return <AccountInfoSection account={account} />;
    case 'key':
      return <AccountKeySection account={account} providerDefs={providerDefs} />;
    case 'perm':
      return <PermissionCheckSection account={account} />;
    case 'ext':
      return <AccountExtSection account={account} />;
    case 'cron':
      return (
        <Section title={t('cronSection.title')} icon={CalendarClock}>
          <AccountCronSection account={account} />
        </Section>
      );
    case 'delete':
      return <DeleteAccountSection account={account} onDeleted={onDeleted} />;
  }
}
