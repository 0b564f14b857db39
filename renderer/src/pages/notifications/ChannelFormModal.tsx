import { ExternalLink } from 'lucide-react';
import { useTranslation } from 'react-i18next';
import { editWithSecrets, withWholeOwners } from '#common/secretFields.ts';
import { changeStored } from '#page/api/changeStored.ts';
import { NotificationService } from '#page/api/NotificationService.ts';
import type { NotificationChannel, SmtpDefault } from '#page/api/notificationRecords.ts';
import { qk } from '#page/api/queryKeys.ts';
import { Badge } from '#page/components/Badge.tsx';
import { Button } from '#page/components/Button.tsx';
import { WorkButton } from '#page/components/WorkButton.tsx';
import { ChannelLogo } from '#page/components/channels/ChannelLogo.tsx';
import {
  Dialog,
  DialogBody,
  DialogContent,
  DialogFooter,
  DialogHeader,
  DialogTitle,
} from '#page/components/Dialog.tsx';
import { FailureText } from '#page/components/FailureText.tsx';
import { Field } from '#page/components/Field.tsx';
import { Input } from '#page/components/Input.tsx';
import { Select } from '#page/components/Select.tsx';
import { useDialogAction } from '#page/components/useDialogAction.ts';
import { useDraft } from '#page/components/useDraft.ts';
import { isEmailType } from '#page/config/channelKinds.ts';
import { LOCALES } from '#page/config/i18n.ts';
import {
  CHANNEL_SECRETS,
  channelFields,
  type ChannelForm,
  channelForm,
  isComplete,
  lacksSystemMail,
} from './channelForm.ts';
import { EmailFields } from './EmailFields.tsx';
import { SecretInput } from '#page/components/SecretInput.tsx';
import { webhookGuideUrl } from './webhookGuideUrl.ts';

interface ChannelFormModalProps {
  open: boolean;
  /** The channel to edit; without one the dialog creates one of `initialType`. */
  channel?: NotificationChannel | undefined;
  initialType?: string | undefined;
  /** None while it is unknown. */
  smtp?: SmtpDefault | null | undefined;
  onClose: () => void;
  onSaved: () => void;
}

export function ChannelFormModal({ open, onClose, ...form }: ChannelFormModalProps) {
  const { t } = useTranslation('notification');
  const { channel, initialType } = form;
  return (
    <Dialog open={open} onOpenChange={next => !next && onClose()}>
      <DialogContent className="max-w-[560px]" aria-describedby={undefined}>
        <DialogHeader>
          <DialogTitle>{t(channel ? 'edit' : 'create')}</DialogTitle>
        </DialogHeader>
        {/* What is typed outlives a reload of the channel, but not its exchange for another. */}
        <ChannelEditor key={channel?.id ?? initialType} {...form} onClose={onClose} />
      </DialogContent>
    </Dialog>
  );
}

function ChannelEditor({
  channel,
  initialType = 'WeChatWork',
  smtp,
  onClose,
  onSaved,
}: Omit<ChannelFormModalProps, 'open'>) {
  const { t, i18n } = useTranslation('notification');
  const before = channelForm(channel);
  const { draft: form, changes, change: setFields } = useDraft(channel?.id, before);
  const change = (part: Partial<ChannelForm>) => setFields(editWithSecrets(before, form, part, CHANNEL_SECRETS));
  const type = channel?.type ?? initialType;
  const isEmail = isEmailType(type);

  const listed = async () => (await NotificationService.listWebhook()).data?.webhookList;
  const {
    submit: save,
    submitting: saving,
    error,
    setError,
  } = useDialogAction({
    action: async () => {
      if (!channel) return NotificationService.createWebhook(channelFields(type, form));
      // Its alerts switch is stored with everything else.
      return changeStored(
        [...qk.channels.list(), channel.id],
        async () => (await listed())?.find(({ id }) => id === channel.id),
        stored => ({
          ...channelFields(
            type,
            { ...channelForm(stored), ...withWholeOwners(changes, form, CHANNEL_SECRETS) },
            stored.desc,
          ),
          notify: stored.notify ?? false,
        }),
        request => NotificationService.updateWebhook(channel.id, request),
      );
    },
    saved: t(channel ? 'updateSuccess' : 'createSuccess'),
    failed: t('saveFailed'),
    onSaved,
    onClose,
  });
  const submit = () => {
    if (lacksSystemMail(type, form, smtp)) setError(t('badSysSmtp'));
    else void save();
  };

  const isUnchanged = channel !== undefined && Object.keys(changes).length === 0;
  const doing = channel ? t('saving') : t('common:action.creating');
  return (
    <>
      <DialogBody saving={saving} className="grid max-h-[64vh] content-start gap-4">
        <Field label={t('type')}>
          <div className="flex items-center gap-2.5">
            <ChannelLogo type={type} />
            <span className="font-medium">{t(type)}</span>
            {!isEmail && <Badge variant="secondary">{t('robot')}</Badge>}
          </div>
        </Field>
        <Field label={t('name')} required>
          {id => (
            <Input
              id={id}
              value={form.name}
              placeholder={t('namePlaceholder')}
              onChange={event => change({ name: event.target.value })}
            />
          )}
        </Field>
        <Field label={t('channelLanguage')} hint={t('channelLanguageHint')}>
          {id => (
            <Select
              id={id}
              value={form.language}
              onChange={language => change({ language })}
              options={LOCALES.map(({ code, nativeLabel }) => ({ value: code as string, label: nativeLabel }))}
            />
          )}
        </Field>
        {isEmail ? (
          <EmailFields form={form} smtp={smtp} onChange={change} hadPassword={before.smtpPassword !== ''} />
        ) : (
          <>
            <Field
              label={t('webhook')}
              required
              hint={
                <a
                  href={webhookGuideUrl(i18n.language)}
                  target="_blank"
                  rel="noreferrer"
                  className="inline-flex items-center gap-1 rounded text-brand-ink hover:underline"
                >
                  {t('webhookGuide')}
                  <ExternalLink aria-hidden className="size-3" />
                </a>
              }
            >
              {id => (
                <SecretInput
                  id={id}
                  revealable
                  value={form.url}
                  placeholder={t('webhookPlaceholder')}
                  onChange={event => change({ url: event.target.value })}
                />
              )}
            </Field>
            <Field label={t('secret')}>
              {id => (
                <SecretInput
                  id={id}
                  value={form.secret}
                  placeholder={t(
                    before.secret && form.url.trim() !== before.url.trim() ? 'common:secret.anew' : 'secretPlaceholder',
                  )}
                  onChange={event => change({ secret: event.target.value })}
                />
              )}
            </Field>
          </>
        )}
        {error && <FailureText>{error}</FailureText>}
      </DialogBody>
      <DialogFooter className="justify-end">
        <Button variant="ghost" onClick={onClose}>
          {t('cancel')}
        </Button>
        <WorkButton working={saving} disabled={saving || !isComplete(type, form) || isUnchanged} onClick={submit}>
          {saving ? doing : channel ? t('save') : t('common:action.create')}
        </WorkButton>
      </DialogFooter>
    </>
  );
}
