import { useTranslation } from 'react-i18next';
import type { SmtpDefault } from '#page/api/notificationRecords.ts';
import { Alert, AlertDescription } from '#page/components/Alert.tsx';
import { Field } from '#page/components/Field.tsx';
import { Input } from '#page/components/Input.tsx';
import { Switch } from '#page/components/Switch.tsx';
import { Textarea } from '#page/components/Textarea.tsx';
import type { ChannelForm } from './channelForm.ts';
import { SecretInput } from '#page/components/SecretInput.tsx';

interface EmailFieldsProps {
  form: ChannelForm;
  smtp: SmtpDefault | null | undefined;
  onChange: (part: Partial<ChannelForm>) => void;
  /** A password of the own server is stored. */
  hadPassword: boolean;
}

/** Who gets the mails of a channel, and which server sends them. */
export function EmailFields({ form, smtp, onChange, hadPassword }: EmailFieldsProps) {
  const { t } = useTranslation('notification');
  return (
    <>
      <Field label={t('email.to')} required>
        {id => (
          <Input
            id={id}
            value={form.to}
            placeholder={t('toPlaceholder')}
            onChange={event => onChange({ to: event.target.value })}
          />
        )}
      </Field>
      <div className="grid gap-4 sm:grid-cols-2">
        {(['cc', 'bcc'] as const).map(name => (
          <Field key={name} label={t(`email.${name}`)} hint={t('email.multiHint')}>
            {id => (
              <Textarea
                id={id}
                rows={2}
                className="min-h-16"
                value={form[name]}
                placeholder={t('ccPlaceholder')}
                onChange={event => onChange({ [name]: event.target.value })}
              />
            )}
          </Field>
        ))}
      </div>
      <label className="flex items-center gap-3">
        <Switch checked={form.useSysSmtp} onCheckedChange={useSysSmtp => onChange({ useSysSmtp })} />
        {t('email.useSysSmtp')}
      </label>
      {form.useSysSmtp ? (
        <SystemServer smtp={smtp} />
      ) : (
        <OwnServer form={form} onChange={onChange} hadPassword={hadPassword} />
      )}
    </>
  );
}

function SystemServer({ smtp }: Pick<EmailFieldsProps, 'smtp'>) {
  const { t } = useTranslation('notification');
  if (smtp?.enabled === false) {
    return (
      <Alert variant="warning">
        <AlertDescription>{t('badSysSmtp')}</AlertDescription>
      </Alert>
    );
  }
  const lines = [
    ['smtpHost', smtp?.host],
    ['smtpPort', smtp?.port || ''],
    ['smtpUsername', smtp?.username],
    ['from', smtp?.from],
  ] as const;
  return (
    <dl className="grid grid-cols-[auto_minmax(0,1fr)] gap-x-6 gap-y-1.5 rounded-control border border-border px-3 py-2.5">
      {lines.map(([name, value]) => (
        <div key={name} className="contents">
          <dt className="text-muted-foreground">{t(`email.${name}`)}</dt>
          <dd className="min-h-5 wrap-anywhere select-text">{value}</dd>
        </div>
      ))}
    </dl>
  );
}

function OwnServer({ form, onChange, hadPassword }: Omit<EmailFieldsProps, 'smtp'>) {
  const { t } = useTranslation('notification');
  const text = (name: 'smtpHost' | 'smtpPort' | 'smtpUsername' | 'from', placeholder?: string) => (
    <Field label={t(`email.${name}`)} required={name !== 'from'} className={name === 'from' ? 'sm:col-span-2' : ''}>
      {id => (
        <Input
          id={id}
          value={form[name]}
          placeholder={placeholder}
          onChange={event => onChange({ [name]: event.target.value })}
        />
      )}
    </Field>
  );
  return (
    <div className="grid gap-4 sm:grid-cols-2">
      {text('smtpHost')}
      {text('smtpPort', '465')}
      {text('smtpUsername')}
      <Field label={t('email.smtpPassword')} required>
        {id => (
          <SecretInput
            id={id}
            autoComplete="new-password"
            value={form.smtpPassword}
            placeholder={hadPassword ? t('common:secret.anew') : ''}
            onChange={event => onChange({ smtpPassword: event.target.value })}
          />
        )}
      </Field>
      {text('from', '"Tesvo" <reports@example.com>')}
    </div>
  );
}
