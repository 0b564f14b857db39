/*
 * Offers the providers as a row of segments and changes to a drop-down when that row overflows.
 * Both controls are fed from one `choice` object, so value, options and handler stay the same
 * across the change.
 */
import { useTranslation } from 'react-i18next';
import { cn } from '#page/components/classNames.ts';
import { ProviderLogo } from '#page/components/ProviderLogo.tsx';
import { SegmentedSwitch } from '#page/components/SegmentedSwitch.tsx';
import { Select } from '#page/components/Select.tsx';
import { useHorizontalOverflow } from '#page/components/useHorizontalOverflow.ts';
import { providerName } from '#page/config/providers.ts';

interface ProviderChoiceProps {
  providers: readonly string[];
  value: string;
  onChange: (provider: string) => void;
}

/** The providers side by side, or as a drop-down where they have no room. */
export function ProviderChoice({ providers, value, onChange }: ProviderChoiceProps) {
  const { t, i18n } = useTranslation('common');
  // The language is handed over because a change of it can alter how wide the row is.
  const { ref, overflowed } = useHorizontalOverflow(i18n.language);
  const choice = {
    value,
    onChange,
    ariaLabel: t('select.provider'),
    options: providers.map(type => ({
      value: type,
      label: (
        <span className="flex items-center gap-2">
          <ProviderLogo type={type} size="xs" />
          {providerName(type)}
        </span>
      ),
    })),
  };
  // The row is hidden rather than removed, so `ref` keeps its element while the drop-down shows.
  // Its classes forbid wrapping and let it spill into the clipping parent; if it wrapped or
  // shrank, there would be no overflow to find.
  return (
    <div className="min-w-0">
      <div ref={ref} className={cn('overflow-hidden', overflowed && 'hidden')}>
        <SegmentedSwitch {...choice} className="max-w-none flex-nowrap overflow-visible" optionClassName="h-8" />
      </div>
      {overflowed && <Select {...choice} className="w-full max-w-[280px]" />}
    </div>
  );
}
