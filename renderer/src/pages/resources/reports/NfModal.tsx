/*
 * Shows the form for a resource report and saves it, either as a new notification or as a change
 * to an existing one. Which of the two depends only on whether `editing` is present. Fields write
 * into a draft through `change`, and the dialog action turns that draft into the request on
 * submit. Channels and accounts are loaded separately to fill the pickers.
 */
import { useTranslation } from 'react-i18next';
import { providerHas } from '#common/providerFeatures.ts';
import { changeReport } from '#page/api/changeReport.ts';
import { NotificationService } from '#page/api/NotificationService.ts';
import { useChannels } from '#page/api/useChannels.ts';
import { useOwnAccounts } from '#page/api/useOwnAccounts.ts';
import type { SubscriptionRow } from '#page/api/useSubscriptions.ts';
import { AccountMultiSelect } from '#page/components/AccountMultiSelect.tsx';
import { ChannelLabel } from '#page/components/channels/ChannelLabel.tsx';
import { CronPresetPicker } from '#page/components/CronPresetPicker.tsx';
import { Field } from '#page/components/Field.tsx';
import { FormDialog } from '#page/components/FormDialog.tsx';
import { Input } from '#page/components/Input.tsx';
import { PickerField } from '#page/components/PickerField.tsx';
import { Select } from '#page/components/Select.tsx';
import { useDialogAction } from '#page/components/useDialogAction.ts';
import { useDraft } from '#page/components/useDraft.ts';
import { LOCALES } from '#page/config/i18n.ts';
import { draftFields, reportDraft } from './resourceReport.ts';

interface NfModalProps {
  /** Absent for a new report. */
  editing?: SubscriptionRow | undefined;
  onClose: () => void;
  /**
   * Passed to the dialog action together with `onClose`, so the caller can respond to a save apart
   * from the closing.
   */
  onSaved: () => void;
}

/** Creates or changes a report on resources. */
export function NfModal({ editing, onClose, onSaved }: NfModalProps) {
  const { t } = useTranslation('resource');
  const { channels } = useChannels();
  const accountRead = useOwnAccounts();
  // Only accounts whose provider supports the inventory feature can be chosen. Before the accounts
  // have loaded, the fallback gives an empty list and the picker still renders.
  const accounts = (accountRead.data?.data?.accountList ?? []).filter(({ type }) => providerHas('inventory', type));

  // The draft is tied to the id of the edited report, undefined for a new one. The default name
  // follows the spread of `reportDraft()`, so it replaces whatever name the blank draft has.
  const { draft, changes, change } = useDraft(editing?.nf.id, {
    channelId: editing?.channel.id ?? '',
    ...(editing ? reportDraft(editing.nf) : { ...reportDraft(), name: t('nf.defaultName') }),
  });
  const { name, channelId, language, accountIds, spec } = draft;

  // `submitting` disables nothing by itself here: it is handed to the dialog as `saving` and adds
  // an ellipsis to the button text.
  const { submit, submitting, error } = useDialogAction({
    action: async () => {
      // The channel is a separate argument and is chosen only at creation; when editing, its
      // select is disabled.
      if (!editing) return NotificationService.createNotification(channelId, draftFields(draft));
      // Sends the edits on top of the report passed in as `stored`, not the whole draft from when
      // the dialog opened. Spreading `changes` last lets the user's edits win, while fields absent
      // from it keep their stored values. If only the name is in `changes`, the schedule and
      // accounts come from `stored`.
      return changeReport(editing, stored => draftFields({ ...reportDraft(stored), ...changes }));
    },
    saved: t('nf.saved'),
    failed: t('nf.saveFailed'),
    onSaved,
    onClose,
  });
  // Saving needs a channel and a name that is more than spaces. The name is trimmed for this check
  // only; the draft keeps it as typed.
  return (
    <FormDialog
      wide
      title={t(editing ? 'nf.editTitle' : 'nf.createTitle')}
      submit={`${t('nf.save')}${submitting ? '…' : ''}`}
      saving={submitting}
      disabled={!channelId || !name.trim()}
      error={error}
      onSubmit={() => void submit()}
      onClose={onClose}
    >
      <Field label={t('nf.name')} required>
        {id => <Input id={id} value={name} onChange={event => change({ name: event.target.value })} />}
      </Field>
      <Field label={t('nf.channel')} required hint={editing && t('nf.channelLocked')}>
        {id => (
          <Select
            id={id}
            className="w-full"
            value={channelId}
            placeholder={t('nf.channel')}
            disabled={editing !== undefined}
            onChange={id => change({ channelId: id })}
            options={channels.map(channel => ({
              value: channel.id,
              label: <ChannelLabel channel={channel} />,
            }))}
          />
        )}
      </Field>
      <Field label={t('notification:report.language')} hint={t('notification:report.languageHint')}>
        {id => (
          <Select
            id={id}
            className="w-full"
            value={language}
            onChange={next => change({ language: next })}
            options={[
              { value: '', label: t('notification:report.languageChannel') },
              ...LOCALES.map(({ code, nativeLabel }) => ({ value: code as string, label: nativeLabel })),
            ]}
          />
        )}
      </Field>
      <PickerField label={t('nf.accounts')} reads={[accountRead]} hint={t('nf.accountsHint')}>
        <AccountMultiSelect
          accounts={accounts}
          selectedIds={accountIds}
          onChange={ids => change({ accountIds: ids })}
          placeholder={t('nf.allAccounts')}
        />
      </PickerField>
      <Field label={t('nf.frequency')}>
        <CronPresetPicker spec={spec} onChange={next => change({ spec: next })} />
      </Field>
    </FormDialog>
  );
}
