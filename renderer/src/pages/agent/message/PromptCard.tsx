/*
 * Asks the user for what the agent needs, as a form or a plain approval, and hands the answer to
 * onRespond. Values start from the fields' defaults, each field writes its own back by key, and
 * answersOf turns them into what is sent. A delivered response puts a short line in place of the
 * controls; a failed one keeps the values and buttons for another try.
 */
import { CircleHelp, ShieldCheck } from 'lucide-react';
import { type ReactNode, useState } from 'react';
import { useTranslation } from 'react-i18next';
import type { AgentPromptRequest, AgentPromptResponse } from '#bridge/agent.ts';
import { errorMessage } from '#page/api/errorMessage.ts';
import { Button } from '#page/components/Button.tsx';
import { FailureText } from '#page/components/FailureText.tsx';
import { Item, ItemActions, ItemContent, ItemDescription, ItemMedia, ItemTitle } from '../chat/primitives/Item.tsx';
import { answersOf, isIncomplete, type PromptValues } from './promptAnswers.ts';
import { PromptField } from './PromptField.tsx';

interface PromptCardProps {
  request: AgentPromptRequest;
  /** Fails when the answer can't be delivered. */
  onRespond: (response: AgentPromptResponse) => Promise<void>;
}

/** What the agent must know, or be allowed, before it goes on. */
export function PromptCard({ request: { kind, title, message, fields }, onRespond }: PromptCardProps) {
  const { t } = useTranslation('agent');
  // Only undefined means that there is no default: false, zero and an empty text are kept. A field
  // without one has no entry in values until the user answers.
  const defaults = fields.flatMap(field => (field.default === undefined ? [] : [[field.key, field.default] as const]));
  // Defaults are read at the first render alone, so each request needs a card of its own; a
  // mounted card given another one would keep the earlier values and result.
  const [values, setValues] = useState<PromptValues>(() => Object.fromEntries(defaults));
  const [done, setDone] = useState<AgentPromptResponse['action'] | null>(null);
  const [submitting, setSubmitting] = useState(false);
  const [failure, setFailure] = useState('');
  // Catches a failed delivery and shows it in the card, which is why the buttons can ignore the
  // promise.
  const respond = async (response: AgentPromptResponse) => {
    setSubmitting(true);
    setFailure('');
    try {
      await onRespond(response);
      // Comes after the await: set earlier, it would remove the buttons and leave no way to repeat
      // a failed delivery.
      setDone(response.action);
    } catch (error) {
      // Card shows no failure for an empty text, so an error without a message needs the general
      // one.
      setFailure(errorMessage(error) || t('provider.actionFailed'));
    }
    setSubmitting(false);
  };

  const isApproval = kind === 'approval';
  const buttons = (
    <>
      <Button size="sm" variant="outline" disabled={submitting} onClick={() => void respond({ action: 'decline' })}>
        {t(isApproval ? 'prompt.deny' : 'prompt.skip')}
      </Button>
      <Button
        size="sm"
        disabled={submitting || isIncomplete(fields, values)}
        onClick={() => void respond({ action: 'accept', values: answersOf(fields, values) })}
      >
        {t(isApproval ? 'prompt.allow' : 'prompt.submit')}
      </Button>
    </>
  );
  // Stays null until a response is delivered, which lets the ?? below fall through to the
  // controls. Anything but "accept" reads as skipped, a denied approval included.
  const result = done && <output>{t(done === 'accept' ? 'prompt.submitted' : 'prompt.skipped')}</output>;

  // An approval that has fields goes on to the form below and keeps Allow and Deny as its button
  // texts.
  if (isApproval && !fields.length) {
    return (
      <Card icon={<ShieldCheck aria-hidden />} title={title || t('prompt.title')} message={message} failure={failure}>
        {result ?? <ItemActions className="ml-auto">{buttons}</ItemActions>}
      </Card>
    );
  }
  const heading = title ? `${title} · ${t('prompt.title')}` : t('prompt.title');
  return (
    <Card icon={<CircleHelp aria-hidden />} title={heading} message={message} failure={failure}>
      <div className="flex w-full flex-col gap-3.5 pl-11">
        {result ?? (
          <>
            {fields.map(field => (
              <PromptField
                key={field.key}
                field={field}
                value={values[field.key]}
                onChange={value => setValues(now => ({ ...now, [field.key]: value }))}
              />
            ))}
            <ItemActions className="justify-end">{buttons}</ItemActions>
          </>
        )}
      </div>
    </Card>
  );
}

interface CardProps {
  icon: ReactNode;
  title: string;
  message: string;
  /**
   * Empty while nothing has failed.
   */
  failure: string;
  children: ReactNode;
}

/**
 * The frame of both forms. Its row wraps, so a few buttons can stand beside the message while a
 * form of full width takes a line of its own.
 */
function Card({ icon, title, message, failure, children }: CardProps) {
  return (
    <Item className="flex-wrap items-start bg-card">
      <ItemMedia>{icon}</ItemMedia>
      <ItemContent className="min-w-48 wrap-anywhere">
        <ItemTitle>{title}</ItemTitle>
        <ItemDescription className="whitespace-pre-wrap">{message}</ItemDescription>
        {failure && <FailureText>{failure}</FailureText>}
      </ItemContent>
      {children}
    </Item>
  );
}
