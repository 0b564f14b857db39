import { useState } from 'react';
import { useTranslation } from 'react-i18next';
import { ExchangeService } from '#page/api/ExchangeService.ts';
import { currencyFlag } from '#page/components/currencyFlag.ts';
import {
  DropdownMenuRadioGroup,
  DropdownMenuRadioItem,
  DropdownMenuSub,
  DropdownMenuSubContent,
  DropdownMenuSubTrigger,
} from '#page/components/DropdownMenu.tsx';
import { useAsyncData } from '#page/components/useAsyncData.ts';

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
  const [open, setOpen] = useState(false);
  const { data } = useAsyncData(() => ExchangeService.listSupportedCurrencies(), []);
  const current = currency || currencyFallback;
  const codes = data?.data?.dataPlane?.currencies ?? [...new Set([currencyFallback, currency])].filter(Boolean);
  return (
    <DropdownMenuSub open={open} onOpenChange={setOpen}>
      <DropdownMenuSubTrigger onClick={() => setOpen(!open)}>
        <Flag code={current} />
        <span className="flex-1">{t('toolbox.currency')}</span>
        <span className="text-muted-foreground">{current}</span>
      </DropdownMenuSubTrigger>
      <DropdownMenuSubContent className="max-h-80">
        <DropdownMenuRadioGroup value={current} onValueChange={onCurrencyChange}>
          {codes.map(code => (
            <DropdownMenuRadioItem key={code} value={code}>
              <Flag code={code} />
              {code}
            </DropdownMenuRadioItem>
          ))}
        </DropdownMenuRadioGroup>
      </DropdownMenuSubContent>
    </DropdownMenuSub>
  );
}

function Flag({ code }: { code: string }) {
  return (
    <img
      src={currencyFlag(code)}
      alt=""
      draggable={false}
      className="h-2.5 w-4 shrink-0 rounded-[1px] object-cover ring-1 ring-foreground/10"
    />
  );
}
