/*
 * Holds the form that makes an alert rule or changes one, depending on whether a rule is given.
 * The draft keeps the fields and what was changed in them: a new rule is sent whole, while for an
 * existing one only the changed fields go to changeAlertRule. The dialog closes after a save only
 * if that save succeeded.
 */
import { ExternalLink } from 'lucide-react';
import { useState } from 'react';
import { useTranslation } from 'react-i18next';
import { useNavigate } from 'react-router';
import { type BudgetAlertRule, BudgetService } from '#page/api/BudgetService.ts';
import { type Channels, offeredChannels } from '#page/api/useChannels.ts';
import { Field } from '#page/components/Field.tsx';
import { Button } from '#page/components/Button.tsx';
import { ChannelLabel } from '#page/components/channels/ChannelLabel.tsx';
import { channelTarget } from '#page/components/channels/channelTarget.ts';
import { NumberInput } from '#page/components/NumberInput.tsx';
import { SearchableSelect } from '#page/components/SearchableSelect.tsx';
import { useDraft } from '#page/components/useDraft.ts';
import { useSave } from '#page/components/useSave.ts';
import { FormDialog } from '#page/components/FormDialog.tsx';
import { changeAlertRule } from './changeAlertRule.ts';

interface AlertRuleModalProps {
  budgetId: string;
  /** The rule to change; without one a new one is made. */
  rule: BudgetAlertRule | undefined;
  /**
   * Handed down by the table, so the list and this dialog work from the same read of the channels.
   */
  channels: Channels;
  onClose: () => void;
}

export function AlertRuleModal({ budgetId, rule, channels, onClose }: AlertRuleModalProps) {
  const { t } = useTranslation('budget');
  const navigate = useNavigate();
  // The threshold stays text while it is edited and becomes a number only on saving. A new rule
  // starts at 80.
  const { draft, changes, change } = useDraft(rule?.id, {
    threshold: String(rule?.thresholdPercentage ?? 80),
    webhookId: rule?.webhookId ?? '',
  });
  const { threshold, webhookId } = draft;
  const [error, setError] = useState('');
  const offered = offeredChannels(channels.channels, rule?.webhookId);

  const { save, saving } = useSave(
    async () => {
      // Fractions are cut off, so "87.5" is sent as 87; text that doesn't start with a number
      // gives NaN, which becomes 0.
      const percentage = { thresholdPercentage: Number.parseInt(threshold, 10) || 0 };
      // The type is looked up from the chosen channel, so id and type go out as a pair that fits
      // together.
      const channel = { webhookId, webhookType: offered.find(({ id }) => id === webhookId)?.type ?? '' };
      if (!rule) {
        return BudgetService.createBudgetAlertRule(budgetId, { ...percentage, ...channel, isEnabled: true });
      }
      // An untouched field is undefined in changes, and spreading the resulting false adds
      // nothing. Changing only the threshold therefore sends no channel, which matters when the
      // rule's channel is no longer on offer and its type can't be looked up.
      return changeAlertRule(rule, {
        ...(changes.threshold !== undefined && percentage),
        ...(changes.webhookId !== undefined && channel),
      });
    },
    {
      saved: t(rule ? 'budget.alertRule.updateSuccess' : 'budget.alertRule.createSuccess'),
      failed: t(rule ? 'budget.alertRule.updateFailed' : 'budget.alertRule.createFailed'),
    },
  );
  const submit = async () => {
    if (!webhookId) return setError(t('budget.alertRule.webhookRequired'));
    // After a failed save the dialog stays open with the draft, so that it can be tried again.
    if (await save()) onClose();
  };
  // The select gets null when the draft's channel isn't among those offered, but the draft keeps
  // the id, so a rule isn't changed by merely being opened.
  return (
    <FormDialog
      title={t(rule ? 'budget.alertRule.edit' : 'budget.alertRule.create')}
      description={t(rule ? 'budget.alertRule.editDesc' : 'budget.alertRule.createDesc')}
      submit={t(rule ? 'common:global.update' : 'common:global.create')}
      saving={saving}
      onClose={onClose}
      onSubmit={() => void submit()}
    >
      <Field label={t('budget.alertRule.thresholdPercentage')}>
        {id => <NumberInput id={id} value={threshold} onChange={text => change({ threshold: text })} />}
      </Field>
      <Field label={t('budget.alertRule.webhook')} error={error}>
        <SearchableSelect
          ariaLabel={t('budget.alertRule.webhook')}
          placeholder={t('budget.alertRule.selectWebhook')}
          value={offered.some(channel => channel.id === webhookId) ? webhookId : null}
          onChange={next => {
            change({ webhookId: next });
            // The error from submit goes as soon as a channel is chosen, without waiting for the
            // next attempt.
            setError('');
          }}
          options={offered.map(channel => ({
            value: channel.id,
            searchText: channel.name.toLowerCase(),
            label: <ChannelLabel channel={channel} detail={channelTarget(channel)} />,
          }))}
        />
      </Field>
      <Button
        variant="link"
        size="sm"
        className="w-fit px-0"
        onClick={() => {
          // Leaving for the channels closes the form first, so what was typed and not saved is
          // given up.
          onClose();
          void navigate('/notifications');
        }}
      >
        {`${t('common:global.add')} Webhook?`}
        <ExternalLink aria-hidden />
      </Button>
      {rule && <p className="font-mono text-caption text-muted-foreground">{`ID: ${rule.id}`}</p>}
    </FormDialog>
  );
}
