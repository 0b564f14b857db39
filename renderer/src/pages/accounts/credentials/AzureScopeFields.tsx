import { useId } from 'react';
import { useTranslation } from 'react-i18next';
import { Select } from '#page/components/Select.tsx';
import { FieldLabel } from '#page/components/FieldLabel.tsx';
import type { AzureScope } from './azureScope.ts';
import { KeyField } from './KeyField.tsx';

interface AzureScopeFieldsProps {
  value: AzureScope;
  onChange: (next: AzureScope) => void;
  disabled?: boolean;
}

// The words that Azure's own portal shows, in every language.
const SUBSCRIPTION = 'Subscription ID';
const BILLING_ACCOUNT = 'Billing Account ID';

export function AzureScopeFields({ value, onChange, disabled = false }: AzureScopeFieldsProps) {
  const { t } = useTranslation('account');
  const id = useId();
  const { type } = value;
  const idLabel = type === 'subscription' ? SUBSCRIPTION : BILLING_ACCOUNT;
  return (
    <div className="flex flex-col gap-2">
      <div className="grid gap-x-4 gap-y-3 sm:grid-cols-2">
        <div>
          <FieldLabel htmlFor={id}>{t('azureScope.type')}</FieldLabel>
          <Select
            id={id}
            ariaLabel={t('azureScope.type')}
            disabled={disabled}
            value={type}
            onChange={next => onChange({ type: next, id: '' })}
            options={[
              { value: 'subscription', label: SUBSCRIPTION },
              { value: 'billing_account', label: BILLING_ACCOUNT },
              { value: 'automatic', label: t('azureScope.automatic') },
            ]}
          />
        </div>
        {type !== 'automatic' && (
          <KeyField
            label={idLabel}
            placeholder={idLabel}
            required
            disabled={disabled}
            value={value.id}
            onChange={text => onChange({ type, id: text })}
          />
        )}
      </div>
      {type === 'automatic' && <p className="text-caption text-muted-foreground">{t('azureScope.discoveryHint')}</p>}
    </div>
  );
}
