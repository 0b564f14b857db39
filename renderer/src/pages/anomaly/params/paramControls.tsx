import { type ReactNode, useId } from 'react';
import { useTranslation } from 'react-i18next';
import { Badge } from '#page/components/Badge.tsx';
import { cn } from '#page/components/classNames.ts';
import { NumberInput } from '#page/components/NumberInput.tsx';
import { Slider } from '#page/components/Slider.tsx';
import { Switch } from '#page/components/Switch.tsx';
import { labelled } from '#page/config/labelled.ts';

interface ParamSectionProps {
  title: string;
  /** Parameters that are better left alone. */
  danger?: boolean;
  children: ReactNode;
}

export function ParamSection({ title, danger = false, children }: ParamSectionProps) {
  return (
    <section className="flex flex-col gap-2">
      <h3
        className={cn(
          'flex items-center gap-3 text-[11px] font-medium tracking-[0.04em] uppercase',
          'after:h-px after:flex-1',
          danger ? 'text-warning after:bg-warning/30' : 'text-muted-foreground after:bg-rule',
        )}
      >
        {title}
      </h3>
      {children}
    </section>
  );
}

interface ParamFieldProps {
  title: string;
  description: string;
  /** As it is written in every language. */
  defaultValue: string | number;
  /** Smaller, for what few people touch. */
  light?: boolean;
  children: (labelId: string) => ReactNode;
}

function ParamField({ title, description, defaultValue, light = false, children }: ParamFieldProps) {
  const { t } = useTranslation('bills');
  const labelId = useId();
  return (
    <div className={cn('rounded-card border px-3 py-2.5', light ? 'border-rule text-caption' : 'border-border')}>
      <div className="flex items-center justify-between gap-3">
        <span id={labelId} className="font-medium">
          {title}
        </span>
        <Badge variant="outline" className="tnum">
          {labelled(t('anomaly.defaultParam'), defaultValue)}
        </Badge>
      </div>
      <p className="mt-0.5 mb-2 text-caption text-muted-foreground">{description}</p>
      {children(labelId)}
    </div>
  );
}

type Field = Omit<ParamFieldProps, 'children' | 'light' | 'defaultValue'>;

interface ParamSwitchProps extends Field {
  value: boolean;
  onChange: (value: boolean) => void;
}

export function ParamSwitch({ value, onChange, ...field }: ParamSwitchProps) {
  return (
    <ParamField {...field} defaultValue="false">
      {labelId => (
        <div className="flex justify-end">
          <Switch aria-labelledby={labelId} checked={value} onCheckedChange={onChange} />
        </div>
      )}
    </ParamField>
  );
}

interface ParamSliderProps extends Field {
  value: number;
  onChange: (value: number) => void;
  min: number;
  max: number;
  step: number;
  defaultValue: number;
}

export function ParamSlider({ light = false, ...props }: ParamSliderProps & { light?: boolean }) {
  const { value, onChange, min, max, step, ...field } = props;
  return (
    <ParamField {...field} light={light}>
      {labelId => (
        <div className="flex items-center gap-3">
          <Slider
            aria-labelledby={labelId}
            value={value}
            min={min}
            max={max}
            step={step}
            onValueChange={([next]) => next !== undefined && onChange(next)}
          />
          <Badge variant="secondary" className="tnum min-w-11 justify-center">
            {value}
          </Badge>
        </div>
      )}
    </ParamField>
  );
}

export const ParamSliderRow = (props: ParamSliderProps) => <ParamSlider {...props} light />;

interface ParamNumberInputProps extends Field {
  /** As it was typed. */
  value: string;
  onChange: (text: string) => void;
  defaultValue: number;
  /** In which the amount is compared, whichever the view shows. */
  currency: string | undefined;
}

export function ParamNumberInput({ value, onChange, title, currency, ...field }: ParamNumberInputProps) {
  return (
    <ParamField {...field} title={currency ? `${title} · ${currency}` : title}>
      {labelId => <NumberInput aria-labelledby={labelId} value={value} onChange={onChange} />}
    </ParamField>
  );
}
