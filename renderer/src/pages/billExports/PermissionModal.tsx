import { useState } from 'react';
import { useTranslation } from 'react-i18next';
import { Dialog, DialogBody, DialogContent, DialogHeader, DialogTitle } from '#page/components/Dialog.tsx';
import { useCopy } from '#page/components/useCopy.ts';
import { EXPORT_PROVIDERS, POLICY_BY_PROVIDER } from './bucketPolicies.ts';
import { PolicyBlock } from './PolicyBlock.tsx';
import { ProviderOption } from './ProviderOption.tsx';

/** What a bucket's key must be allowed to do, for every provider. */
export function PermissionModal({ open, onClose }: { open: boolean; onClose: () => void }) {
  const { t } = useTranslation('bills');
  const [expanded, setExpanded] = useState('');
  const { copiedText, copy } = useCopy(1600);
  return (
    <Dialog open={open} onOpenChange={next => !next && onClose()}>
      <DialogContent className="max-w-[600px]" aria-describedby={undefined}>
        <DialogHeader>
          <DialogTitle>{t('billExport.bucketPolicy')}</DialogTitle>
        </DialogHeader>
        <DialogBody className="flex flex-col gap-2">
          {EXPORT_PROVIDERS.map(provider => (
            <PolicyBlock
              key={provider}
              heading={<ProviderOption provider={provider} />}
              policy={POLICY_BY_PROVIDER[provider]!}
              open={provider === expanded}
              onToggle={() => setExpanded(provider === expanded ? '' : provider)}
              copied={copiedText === POLICY_BY_PROVIDER[provider]}
              onCopy={text => void copy(text)}
            />
          ))}
        </DialogBody>
      </DialogContent>
    </Dialog>
  );
}
