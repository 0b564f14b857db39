import type { ProvAccount } from '#common/accountRecords.ts';
import { AlibabaK8sSection } from './AlibabaK8sSection.tsx';
import { AwsExtSection } from './AwsExtSection.tsx';
import { AzureExtSection } from './AzureExtSection.tsx';
import { CdnExtRedirect } from './CdnExtRedirect.tsx';

/** What only accounts of one provider have. */
export function AccountExtSection({ account }: { account: ProvAccount }) {
  switch (account.type) {
    case 'AWS':
      return <AwsExtSection account={account} />;
    case 'AlibabaCloud':
      return <AlibabaK8sSection account={account} />;
    case 'Azure':
      return <AzureExtSection account={account} />;
    case 'BaishanCloud':
    case 'Cloudflare':
      return <CdnExtRedirect />;
    default:
      return null;
  }
}
