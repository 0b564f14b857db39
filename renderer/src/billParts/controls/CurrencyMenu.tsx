/*
 * Adds a submenu that names the display currency in use and lets another be picked. The caller
 * holds the choice, and only the submenu's being open is state here. The codes come from a hook,
 * or from the props while it has none to give.
 */
import { useState } from 'react';
import { useTranslation } from 'react-i18next';
import { useSupportedCurrencies } from '#page/api/useSupportedCurrencies.ts';
import { CurrencyMark } from '#page/components/CurrencyMark.tsx';
import {
  DropdownMenuRadioGroup,
  DropdownMenuRadioItem,
  DropdownMenuSub,
  DropdownMenuSubContent,
  DropdownMenuSubTrigger,
} from '#page/components/DropdownMenu.tsx';

export interface CurrencyMenuProps {
  /** Empty: the view's default. */
  currency: string;
  onCurrencyChange: (currency: string) => void;
  /** The view's default. */
  currencyFallback: string;
}

/** The display currency, as an entry of a menu. */
export function CurrencyMenu({ currency, onCurrencyChange, currencyFallback }: CurrencyMenuProps) {
  const { t } = useTranslation('bills');
  // Held here so that a click on the trigger can toggle the submenu, besides what the menu itself
  // reports.
  const [open, setOpen] = useState(false);
  const supported = useSupportedCurrencies();
  // With an empty `currency` the fallback is the entry marked as chosen.
  const current = currency || currencyFallback;
  // The set drops a repeat and the filter drops an empty code: a fallback of USD gives just USD
  // with '' and USD, EUR with EUR.
  const codes = supported ?? [...new Set([currencyFallback, currency])].filter(Boolean);
  return (
    <DropdownMenuSub open={open} onOpenChange={setOpen}>
      <DropdownMenuSubTrigger onClick={() => setOpen(!open)}>
        <CurrencyMark code={current} />
        <span className="flex-1">{t('toolbox.currency')}</span>
        <span className="text-muted-foreground">{current}</span>
      </DropdownMenuSubTrigger>
      <DropdownMenuSubContent className="max-h-80">
        <DropdownMenuRadioGroup value={current} onValueChange={onCurrencyChange}>
          {codes.map(code => (
            <DropdownMenuRadioItem key={code} value={code}>
              <CurrencyMark code={code} />
              {code}
            </DropdownMenuRadioItem>
          ))}
        </DropdownMenuRadioGroup>
      </DropdownMenuSubContent>
    </DropdownMenuSub>
  );
}
