import { useSupportedCurrencies } from '#page/api/useSupportedCurrencies.ts';
import { DEFAULT_CURRENCY_OPTIONS } from '../config/currency.ts';
import { cn } from './classNames.ts';
import { CurrencyMark } from './CurrencyMark.tsx';
import { Select } from './Select.tsx';

interface CurrencySelectorProps {
  currency: string;
  onChange: (currency: string) => void;
  /** Shown while `currency` is empty. */
  fallback?: string;
  /** Which currencies to offer: those that the workspace's engine converts to, or the page's own list. */
  source?: 'workspace' | 'local';
  variant?: 'field' | 'toolbar';
  className?: string;
}

export function CurrencySelector({
  currency,
  onChange,
  fallback = 'USD',
  source = 'workspace',
  variant = 'field',
  className,
}: CurrencySelectorProps) {
  const supported = useSupportedCurrencies(source === 'workspace');
  const codes = source === 'local' ? [...DEFAULT_CURRENCY_OPTIONS, currency] : (supported ?? [fallback, currency]);
  const toolbar = variant === 'toolbar';
  return (
    <Select
      value={currency || fallback}
      onChange={onChange}
      ariaLabel="Currency"
      align={toolbar ? 'right' : 'left'}
      className={cn(toolbar ? 'w-auto min-w-24' : 'min-w-[100px]', className)}
      options={codes.filter(Boolean).map(code => ({
        value: code,
        label: (
          <span className="inline-flex items-center gap-2">
            <CurrencyMark code={code} />
            {code}
          </span>
        ),
      }))}
    />
  );
}
