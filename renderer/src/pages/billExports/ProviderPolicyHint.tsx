import { ShieldCheck } from 'lucide-react';
import { useState } from 'react';
import { useTranslation } from 'react-i18next';
import { useCopy } from '#page/components/useCopy.ts';
import { providerName } from '#page/config/providers.ts';
import { bucketPolicy } from './bucketPolicies.ts';
import { PolicyBlock } from './PolicyBlock.tsx';

interface ProviderPolicyHintProps {
  provider: string;
  bucket: string;
  region: string;
}

/** What the key that is being entered must be allowed to do. */
export function ProviderPolicyHint({ provider, bucket, region }: ProviderPolicyHintProps) {
  const { t } = useTranslation('bills');
  const [open, setOpen] = useState(false);
  const { copied, copy } = useCopy(1600);
  const policy = bucketPolicy(provider, bucket, region);
  if (!policy) return null;
  const title = t('billExport.keyPolicy', { provider: providerName(provider) });
  return (
    <PolicyBlock
      heading={
        <>
          <ShieldCheck aria-hidden className="size-4 shrink-0 text-muted-foreground" />
          <span className="truncate" title={title}>
            {title}
          </span>
        </>
      }
      policy={policy}
      open={open}
      onToggle={() => setOpen(!open)}
      copied={copied}
      onCopy={text => void copy(text)}
    />
  );
}
