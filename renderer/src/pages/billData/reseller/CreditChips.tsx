import { Check, Plus } from 'lucide-react';
import { useTranslation } from 'react-i18next';
import { BareButton } from '#page/components/BareButton.tsx';
import { cn } from '#page/components/classNames.ts';

interface CreditChipsProps {
  title: string;
  description: string;
  types: readonly string[];
  selected: readonly string[];
  disabled: boolean;
  onToggle: (type: string) => void;
}

/** Credits of one kind, each of which passes through to the customer or stays with the reseller. */
export function CreditChips({ title, description, types, selected, disabled, onToggle }: CreditChipsProps) {
  const { t } = useTranslation('bills');
  return (
    <fieldset aria-label={title} className="min-w-0">
      <div className="font-medium">{title}</div>
      <p className="text-caption text-muted-foreground">{description}</p>
      <div className="mt-2.5 flex flex-wrap gap-2">
        {types.map(type => {
          const isSelected = selected.includes(type);
          const Icon = isSelected ? Check : Plus;
          return (
            <BareButton
              key={type}
              title={type}
              aria-pressed={isSelected}
              disabled={disabled}
              onClick={() => onToggle(type)}
              className={cn(
                'inline-flex h-7 items-center gap-1.5 rounded-full border px-2.5 text-caption font-medium transition-colors duration-150',
                'disabled:cursor-not-allowed',
                isSelected
                  ? 'border-brand/50 bg-brand/12 text-brand-ink'
                  : 'border-border text-muted-foreground hover:text-foreground',
              )}
            >
              <Icon aria-hidden className="size-3.5" />
              {t(`reseller.credit.${type}`)}
            </BareButton>
          );
        })}
      </div>
    </fieldset>
  );
}
