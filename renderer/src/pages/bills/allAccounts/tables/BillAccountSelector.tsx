import { useTranslation } from 'react-i18next';
import { Select, type SelectOption } from '#page/components/Select.tsx';

interface BillAccountSelectorProps {
  /** An account id. */
  value: string;
  options: readonly SelectOption[];
  onChange: (accountId: string) => void;
}

export function BillAccountSelector({ value, options, onChange }: BillAccountSelectorProps) {
  const { t } = useTranslation('bills');
  const label = t('pbill.account');
  return (
    <div className="flex min-w-0 items-center gap-1">
      <span className="shrink-0 text-caption text-muted-foreground">{label}</span>
      <Select
        ariaLabel={label}
        value={value}
        options={options}
        onChange={onChange}
        className="w-[220px] max-w-full bg-transparent px-2"
      />
    </div>
  );
}
