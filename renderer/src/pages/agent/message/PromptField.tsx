/*
 * Draws one field by its type: buttons for a choice, else a number or text input, under a label
 * with optional help. It holds no value itself; onChange hands the new one to the parent, which
 * gives it back as value. Choices hand on the option's own value, so true and false stay booleans,
 * while the text input gives strings.
 */
import { useId } from 'react';
import { useTranslation } from 'react-i18next';
import type { AgentPromptField } from '#bridge/agent.ts';
import { cn } from '#page/components/classNames.ts';
import { Input } from '#page/components/Input.tsx';
import { NumberInput } from '#page/components/NumberInput.tsx';
import type { PromptValue } from './promptAnswers.ts';

interface PromptFieldProps {
  field: AgentPromptField;
  value: PromptValue | undefined;
  onChange: (value: PromptValue) => void;
}

/** One thing that the agent asks for. */
export function PromptField({ field, value, onChange }: PromptFieldProps) {
  const { t } = useTranslation('agent');
  // Several fields share a form, so the ids of label, control and help all derive from one that is
  // unique to the field.
  const id = useId();
  // An enum without options draws no buttons instead of failing.
  const { label, description, required, type, options = [] } = field;
  // A group of buttons has no single control for a label to point to. Choices therefore leave out
  // htmlFor, and the fieldset takes its name from the label's id.
  const isChoice = type === 'enum' || type === 'boolean';
  // With undefined neither Yes nor No is pressed, so a question not yet answered looks different
  // from one answered with No.
  const choices: { value: PromptValue; label: string }[] =
    type === 'boolean'
      ? [
          { value: true, label: t('prompt.yes') },
          { value: false, label: t('prompt.no') },
        ]
      : options;
  // Shared by both inputs. A missing value becomes an empty text, which keeps the input controlled
  // from the first render; a default of 0 still shows as "0".
  const control = {
    id: `${id}-control`,
    'aria-describedby': description ? `${id}-help` : undefined,
    value: String(value ?? ''),
  };
  return (
    <div className="flex flex-col gap-1.5">
      <div>
        <label id={id} htmlFor={isChoice ? undefined : `${id}-control`} className="font-medium">
          {label}
          {required && <span className="text-destructive">{' *'}</span>}
        </label>
        {description && (
          <p id={`${id}-help`} className="text-caption text-muted-foreground">
            {description}
          </p>
        )}
      </div>
      {isChoice ? (
        <fieldset aria-labelledby={id} className="flex min-w-0 flex-wrap gap-1.5">
          {choices.map(choice => (
            <button
              key={String(choice.value)}
              type="button"
              aria-pressed={choice.value === value}
              className={cn(
                'min-h-8 rounded-full border px-3 py-1 text-left transition-colors duration-120',
                choice.value === value
                  ? 'border-brand bg-brand/12 font-medium text-brand-ink'
                  : 'border-border hover:bg-accent',
              )}
              onClick={() => onChange(choice.value)}
            >
              {choice.label}
            </button>
          ))}
        </fieldset>
      ) : type === 'number' ? (
        <NumberInput {...control} onChange={onChange} />
      ) : (
        <Input {...control} onChange={event => onChange(event.target.value)} />
      )}
    </div>
  );
}
