/*
 * Shows the form of one report and saves it as a new report, as a change of the stored one or as a
 * move to another channel. The dialog gives the editor a key, so that another report or view
 * starts with a fresh form. The editor keeps the user's choices in `form`, and `useReportTargets`
 * sets them against the lists that were read. From these two come both the fields still missing
 * and the fields to store. Nothing is saved while a field is missing.
 */
import { TriangleAlert } from 'lucide-react';
import { useState } from 'react';
import { useTranslation } from 'react-i18next';
import { changeReport } from '#page/api/changeReport.ts';
import { changedSince } from '#page/api/changeStored.ts';
import { isSame } from '#page/api/isSame.ts';
import { NotificationService } from '#page/api/NotificationService.ts';
import { REPORT_SCOPES, type ReportFields, type ReportSubscription } from '#page/api/notificationRecords.ts';
import { offeredChannels, useChannels } from '#page/api/useChannels.ts';
import type { SubscriptionRow } from '#page/api/useSubscriptions.ts';
import { Button } from '#page/components/Button.tsx';
import { WorkButton } from '#page/components/WorkButton.tsx';
import { ChannelLabel } from '#page/components/channels/ChannelLabel.tsx';
import { ChoicePills } from '#page/components/ChoicePills.tsx';
import { CurrencySelector } from '#page/components/CurrencySelector.tsx';
import {
  Dialog,
  DialogBody,
  DialogContent,
  DialogDescription,
  DialogFooter,
  DialogHeader,
  DialogTitle,
} from '#page/components/Dialog.tsx';
import { FailureText } from '#page/components/FailureText.tsx';
import { Field } from '#page/components/Field.tsx';
import { HelpTip } from '#page/components/HelpTip.tsx';
import { Input } from '#page/components/Input.tsx';
import { LoadingState } from '#page/components/LoadingState.tsx';
import { QueryErrorState } from '#page/components/QueryErrorState.tsx';
import { Select } from '#page/components/Select.tsx';
import { StatePanel } from '#page/components/StatePanel.tsx';
import { useDialogAction } from '#page/components/useDialogAction.ts';
import { LOCALES } from '#page/config/i18n.ts';
import { scopeKindLabel } from '../scope/reportScopes.ts';
import { moveReport } from './moveReport.ts';
import type { ReportFixedScope } from './ReportFixedScope.ts';
import {
  missingFields,
  missingText,
  type ReportField,
  type ReportForm,
  reportFields,
  reportForm,
} from './reportForm.ts';
import { ScheduleFields } from './ScheduleFields.tsx';
import { ReportScopeFields } from './ReportScopeFields.tsx';
import { useReportTargets } from './useReportTargets.ts';

interface ReportFormDialogProps {
  open: boolean;
  /** The kind of a new report. */
  initialScope?: string | undefined;
  /** The open view as the scope of a new report. */
  fixed?: ReportFixedScope | undefined;
  /**
   * The stored report with the channel it belongs to. When it is set, `fixed` is left out and the
   * kind of scope can't be changed.
   */
  editing?: SubscriptionRow | undefined;
  onClose: () => void;
  onSaved: () => void;
}

/** Creates or changes a report that a channel gets on a schedule. */
export function ReportFormDialog({ open, fixed, editing, initialScope, onClose, onSaved }: ReportFormDialogProps) {
  const { t } = useTranslation('notification');
  // The dialog doesn't close itself: it calls `onClose`, and the caller's `open` decides. The
  // editor's key holds the ids of the view, so another account or cost centre discards what was
  // typed, whereas a new label alone doesn't.
  return (
    <Dialog open={open} onOpenChange={next => !next && onClose()}>
      <DialogContent className="max-w-[600px]">
        <DialogHeader>
          <DialogTitle>{t(editing ? 'report.editTitle' : 'report.newTitle')}</DialogTitle>
          <DialogDescription>{t('report.typesHint')}</DialogDescription>
        </DialogHeader>
        <ReportEditor
          // What is typed outlives every reload, also one that brings the view's name, but not another report or view.
          key={JSON.stringify([editing?.nf.id, initialScope, { ...fixed, label: '' }])}
          fixed={editing ? undefined : fixed}
          editing={editing}
          initialScope={initialScope}
          onClose={onClose}
          onSaved={onSaved}
        />
      </DialogContent>
    </Dialog>
  );
}

/**
 * Holds its state from mount to unmount and doesn't follow later changes of `editing` or `fixed`,
 * except for what it reads from them directly. Only a new key starts the form again.
 */
function ReportEditor({ fixed, editing, initialScope, onClose, onSaved }: Omit<ReportFormDialogProps, 'open'>) {
  const { t } = useTranslation('notification');
  // Used at opening and again on the report as it is read when saving. Both runs take the same
  // channel and scope, so the two forms differ only where the stored report does.
  const formOf = (stored?: ReportSubscription) =>
    reportForm({ stored, channelId: editing?.channel.id, initialScope, fixed });
  // The form as it was at opening. It has no setter, because saving compares the stored report
  // with it; were it to follow a reload, a colleague's change would go unnoticed.
  const [before] = useState(() => formOf(editing?.nf));
  const [form, setForm] = useState(before);
  // Merges into the latest state, so two changes in a row don't undo each other. Only the top
  // level is merged: a nested value such as `schedule` has to be passed whole.
  const change = (part: Partial<ReportForm>) => setForm(now => ({ ...now, ...part }));
  // Counts the presses of Save. At 0 no field is marked, so a new form doesn't open full of
  // errors.
  const [attempt, setAttempt] = useState(0);

  const channels = useChannels();
  const offered = offeredChannels(channels.channels, editing?.channel.id);
  // Only an enabled channel counts, also when a stored report is edited. Without one, a hint
  // replaces the form and Save is disabled.
  const hasChannel = channels.channels.some(({ enabled }) => enabled);
  const choices = useReportTargets(form, fixed);
  // Worked out on each render, so a field loses its mark as soon as it is filled, without another
  // press of Save.
  const missing = missingFields(form, choices.targets);
  const mark = (field: ReportField) => ({ invalid: attempt > 0 && missing.has(field), attempt });

  const {
    submit: save,
    submitting: saving,
    error,
    setError,
  } = useDialogAction({
    // A failure is thrown, not returned: the error from the comparison below ends the save just as
    // a refused request does.
    action: async () => {
      if (!editing) {
        return NotificationService.createNotification(form.channelId, reportFields(form, choices.targets));
      }
      const { channel, nf } = editing;
      // Runs only if another channel is chosen, since `changeReport` gets `undefined` in its place
      // otherwise. It is given the fields to store, the report with its old channel, and the new
      // channel.
      const move = (fields: ReportFields) => moveReport({ channelId: channel.id, nf }, form.channelId, fields);
      return changeReport(
        editing,
        stored => {
          // Compares forms, not raw reports, so only a difference that the form can hold stops the
          // save. If the schedule was weekly at opening and is "0 7 * * *" now, this throws and
          // the colleague's schedule stays.
          if (!isSame(formOf(stored), before)) throw changedSince();
          return reportFields(form, choices.targets, stored);
        },
        channel.id === form.channelId ? undefined : move,
      );
    },
    saved: t(editing ? 'updateSuccess' : 'report.createSuccess'),
    failed: t('saveFailed'),
    onSaved,
    onClose,
  });
  // Counts the attempt first, so that the marks appear together with the message. With several
  // fields missing there is one message for all of them, while each field that is drawn has its
  // own mark.
  const submit = () => {
    setAttempt(attempt + 1);
    // No field shows that it couldn't be read, so the next attempt has to find it.
    if (missing.has('ruleset')) void choices.rulesetRead.refresh();
    // Here `save` isn't called, so the message is set by hand.
    if (missing.size > 0) setError(t(missingText(missing, form.scope)));
    else void save();
  };

  const body = () => {
    // The order of these checks matters. Until the channels are known, having none means nothing,
    // so loading and a failed read come before the hint that there is no channel. Failed accounts
    // aren't caught here, because the scope fields show that in their own place and the rest of
    // the form stays usable.
    if (channels.loading || choices.accountRead.loading) return <LoadingState label={t('loading')} />;
    if (!channels.known) return <QueryErrorState error={channels.cause} onRetry={channels.refresh} />;
    if (!hasChannel) {
      return <StatePanel title={t('report.noChannelTitle')} description={t('report.noChannelHint')} />;
    }
    // A stored report can be of a kind that a new one can't be given here. Its kind is then shown
    // as plain text instead of pills, and there is no choice of currency.
    const isBill = REPORT_SCOPES.some(scope => scope === form.scope);
    return (
      <>
        <Field label={t('name')} required {...mark('name')}>
          {id => (
            <Input
              id={id}
              value={form.name}
              placeholder={t('report.namePlaceholder')}
              onChange={event => change({ name: event.target.value })}
            />
          )}
        </Field>
        <Field label={t('scope')}>
          {() =>
            fixed || !isBill ? (
              <div className="font-medium wrap-anywhere">
                {[scopeKindLabel(t, form.scope), fixed?.label].filter(Boolean).join(' · ')}
              </div>
            ) : (
              <ChoicePills
                ariaLabel={t('scope')}
                value={form.scope}
                disabled={editing !== undefined}
                options={REPORT_SCOPES.map(value => ({
                  value: value as string,
                  label: t(`report.scopeType.${value}`),
                }))}
                onChange={scope => change({ scope })}
              />
            )
          }
        </Field>
        <ReportScopeFields form={form} change={change} choices={choices} isFixed={fixed !== undefined} mark={mark} />
        <div className="grid gap-x-3 gap-y-4 sm:grid-cols-[2fr_3fr]">
          {isBill && (
            <Field label={t('report.currency')}>
              {() => (
                <CurrencySelector
                  currency={form.currency}
                  fallback="CNY"
                  onChange={currency => change({ currency })}
                  className="w-full"
                />
              )}
            </Field>
          )}
          <Field
            label={
              <span className="inline-flex items-center gap-1.5">
                {t('report.language')}
                <HelpTip text={t('report.languageHint')} />
              </span>
            }
          >
            {id => (
              <Select
                id={id}
                value={form.language}
                onChange={language => change({ language })}
                options={[
                  { value: '', label: t('report.languageChannel') },
                  ...LOCALES.map(({ code, nativeLabel }) => ({ value: code as string, label: nativeLabel })),
                ]}
              />
            )}
          </Field>
        </div>
        <hr className="-mx-5 border-rule" />
        <Field label={t('report.channel')} required {...mark('channel')}>
          {id => (
            <Select
              id={id}
              value={form.channelId}
              placeholder={t('report.channelRequired')}
              onChange={channelId => change({ channelId })}
              options={offered.map(channel => ({
                value: channel.id,
                label: <ChannelLabel channel={channel} />,
              }))}
            />
          )}
        </Field>
        <Field label={t('report.schedule')}>
          {() => (
            <ScheduleFields
              schedule={form.schedule}
              onChange={part => change({ schedule: { ...form.schedule, ...part } })}
            />
          )}
        </Field>
      </>
    );
  };
  // The message and the buttons stand outside of the body, so Cancel is there even while the body
  // loads or shows a failure.
  return (
    <>
      <DialogBody saving={saving} className="grid content-start gap-4">
        {body()}
      </DialogBody>
      {error && (
        <FailureText className="flex shrink-0 items-start gap-2 px-5 pt-1 pb-3">
          <TriangleAlert aria-hidden className="mt-0.5 size-4 shrink-0" />
          {error}
        </FailureText>
      )}
      <DialogFooter className="justify-end">
        <Button variant="ghost" onClick={onClose}>
          {t('cancel')}
        </Button>
        <WorkButton working={saving} disabled={saving || !hasChannel} onClick={submit}>
          {t(saving ? 'saving' : 'save')}
        </WorkButton>
      </DialogFooter>
    </>
  );
}
