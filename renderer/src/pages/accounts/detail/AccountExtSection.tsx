import type { ProvAccount } from '#common/accountRecords.ts';
import { AzureExtSection } from './AzureExtSection.tsx';
import { CdnExtRedirect } from './CdnExtRedirect.tsx';

/** What only accounts of one provider have. */
export function AccountExtSection({ account }: { account: ProvAccount }) {
  switch (account.type) {
    case 'Azure':
      return <AzureExtSection account={account} />;
    case 'BaishanCloud':
    case 'Cloudflare':
      return <CdnExtRedirect />;
    default:
      return null;
  }
}
