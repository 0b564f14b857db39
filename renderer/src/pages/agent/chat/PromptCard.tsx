import { useState } from 'react';
import { useTranslation } from 'react-i18next';
import type { AgentPromptField, AgentPromptRequest, AgentPromptResponse } from '#bridge/agent.ts';
import { errorMessage } from '#page/api/errorMessage.ts';
import { Button } from '#page/components/Button.tsx';
import { Input } from '#page/components/Input.tsx';

type Value = string | number | boolean;
type Values = Readonly<Record<string, Value>>;

/** Everything but what was left empty; typed numbers as numbers. */
export function answersOf(fields: readonly AgentPromptField[], values: Values): Record<string, Value> {
  return Object.fromEntries(
    fields.flatMap(({ key, type }) => {
      const value = values[key];
      if (value === undefined || value === '') return [];
      return [[key, type === 'number' ? Number(value) : value]];
    }),
  );
}

export function isIncomplete(fields: readonly AgentPromptField[], values: Values): boolean {
  const answers = answersOf(fields, values);
  return fields.some(({ key, required, type }) => {
    const answer = answers[key];
    return answer === undefined ? required : type === 'number' && !Number.isFinite(answer);
  });
}

interface FieldProps {
  field: AgentPromptField;
  value: Value | undefined;
  onChange: (value: Value) => void;
}

function PromptField({ field: { label, description, required, type, options = [] }, value, onChange }: FieldProps) {
  const { t } = useTranslation('agent');
  const choices: { value: Value; label: string }[] =
    type === 'boolean'
      ? [
          { value: true, label: t('prompt.yes') },
          { value: false, label: t('prompt.no') },
        ]
      : options;
  return (
    <fieldset className="flex flex-col gap-1">
      <legend className="mb-1">
        {label}
        {required && <span className="text-destructive">{' *'}</span>}
      </legend>
      {description && <p className="text-[13px] text-muted-foreground">{description}</p>}
      {type === 'enum' || type === 'boolean' ? (
        <div className="flex flex-wrap gap-1.5">
          {choices.map(choice => (
            <Button
              key={String(choice.value)}
              size="sm"
              variant={choice.value === value ? 'default' : 'outline'}
              aria-pressed={choice.value === value}
              onClick={() => onChange(choice.value)}
            >
              {choice.label}
            </Button>
          ))}
        </div>
      ) : (
        <Input
          aria-label={label}
          type={type === 'number' ? 'number' : 'text'}
          step="any"
          value={String(value ?? '')}
          onChange={event => onChange(event.target.value)}
        />
      )}
    </fieldset>
  );
}

interface PromptCardProps {
  request: AgentPromptRequest;
  /** Fails when the answer can't be delivered. */
  onRespond: (response: AgentPromptResponse) => Promise<void>;
}

/** What the agent must know, or be allowed, before it goes on. */
export function PromptCard({ request: { kind, title, message, fields }, onRespond }: PromptCardProps) {
  const { t } = useTranslation('agent');
  const [values, setValues] = useState<Values>(() =>
    Object.fromEntries(fields.flatMap(field => (field.default === undefined ? [] : [[field.key, field.default]]))),
  );
  const [submitting, setSubmitting] = useState(false);
  const [failure, setFailure] = useState('');
  const respond = async (response: AgentPromptResponse) => {
    setSubmitting(true);
    setFailure('');
    try {
      await onRespond(response);
    } catch (error) {
      setFailure(errorMessage(error) || t('provider.actionFailed'));
    }
    setSubmitting(false);
  };
  const isApproval = kind === 'approval';
  return (
    <section className="flex flex-col gap-3 rounded-lg border border-border bg-card p-4">
      <h3 className="font-semibold">{title || t('prompt.title')}</h3>
      <p className="wrap-break-word whitespace-pre-wrap">{message}</p>
      {fields.map(field => (
        <PromptField
          key={field.key}
          field={field}
          value={values[field.key]}
          onChange={value => setValues(now => ({ ...now, [field.key]: value }))}
        />
      ))}
      {failure && (
        <p role="alert" className="text-destructive">
          {failure}
        </p>
      )}
      <div className="flex justify-end gap-2">
        <Button variant="outline" disabled={submitting} onClick={() => void respond({ action: 'decline' })}>
          {t(isApproval ? 'prompt.deny' : 'prompt.skip')}
        </Button>
        <Button
          disabled={submitting || isIncomplete(fields, values)}
          onClick={() => void respond({ action: 'accept', values: answersOf(fields, values) })}
        >
          {t(isApproval ? 'prompt.allow' : 'prompt.submit')}
        </Button>
      </div>
    </section>
  );
}
