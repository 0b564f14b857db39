import { TriangleAlert } from 'lucide-react';
import { useId } from 'react';
import { useTranslation } from 'react-i18next';
import { Alert, AlertDescription } from '#page/components/Alert.tsx';
import { Select } from '#page/components/Select.tsx';
import { FieldLabel } from '#page/components/FieldLabel.tsx';
import { type CloudflareSource, hasValidAccountId } from './cloudflareSource.ts';
import { KeyField } from './KeyField.tsx';

interface CloudflareSourceFieldsProps {
  value: CloudflareSource;
  onChange: (next: CloudflareSource) => void;
  disabled?: boolean;
}

export function CloudflareSourceFields({ value, onChange, disabled = false }: CloudflareSourceFieldsProps) {
  const { t } = useTranslation('bills');
  const sourceId = useId();
  const authId = useId();
  const official = value.billingMode === 'official';
  return (
    <div className="flex flex-col gap-3">
      {official && (
        <Alert variant="warning">
          <TriangleAlert aria-hidden />
          <AlertDescription>{t('cloudflare.coverageNotice')}</AlertDescription>
        </Alert>
      )}
      <div className="grid gap-x-4 gap-y-3 sm:grid-cols-2">
        <div>
          <FieldLabel htmlFor={sourceId}>{t('cloudflare.source')}</FieldLabel>
          <Select
            id={sourceId}
            disabled={disabled}
            value={value.billingMode}
            onChange={billingMode => onChange({ ...value, billingMode })}
            options={[
              { value: 'official', label: t('cloudflare.official') },
              { value: 'cdn-contract', label: t('cloudflare.contract') },
            ]}
          />
        </div>
        <div>
          <FieldLabel htmlFor={authId}>{t('cloudflare.auth')}</FieldLabel>
          <Select
            id={authId}
            disabled={disabled}
            value={value.authMode}
            onChange={authMode => onChange({ ...value, authMode })}
            options={[
              { value: 'api-token', label: 'API Token' },
              { value: 'global-key', label: 'Global API Key + Email' },
            ]}
          />
        </div>
        {official && (
          <KeyField
            label="Cloudflare Account ID"
            placeholder={t('cloudflare.accountIdPlaceholder')}
            required
            disabled={disabled}
            value={value.cloudflareAccountId}
            problem={
              value.cloudflareAccountId && !hasValidAccountId(value) ? t('cloudflare.invalidAccountId') : undefined
            }
            onChange={text => onChange({ ...value, cloudflareAccountId: text.trim() })}
            className="sm:col-span-2"
          />
        )}
      </div>
      <p className="text-caption text-muted-foreground">
        {t(official ? 'cloudflare.officialHelp' : 'cloudflare.contractHelp')}
      </p>
    </div>
  );
}
