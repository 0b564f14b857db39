import type { SecretFields } from '#common/secretFields.ts';
import {
  type ChannelFields,
  emptyEmailProps,
  type NotificationChannel,
  type SmtpDefault,
} from '#page/api/notificationRecords.ts';
import { isEmailType } from '#page/config/channelKinds.ts';

/** What the editor holds, as it was typed. */
export interface ChannelForm {
  language: string;
  name: string;
  url: string;
  secret: string;
  useSysSmtp: boolean;
  to: string;
  /** One address on each line. */
  cc: string;
  bcc: string;
  smtpHost: string;
  smtpPort: string;
  smtpUsername: string;
  smtpPassword: string;
  from: string;
}

/** A robot's secret signs what its address gets; a mail server's password is for one user of it. */
export const CHANNEL_SECRETS: readonly SecretFields<ChannelForm>[] = [
  { owner: ['url'], secrets: ['secret'] },
  { owner: ['smtpHost', 'smtpPort', 'smtpUsername'], secrets: ['smtpPassword'] },
];

export function channelForm(channel?: NotificationChannel): ChannelForm {
  const mail = channel?.emailProps ?? emptyEmailProps();
  return {
    language: channel?.language || 'en',
    name: channel?.name ?? '',
    url: channel?.url ?? '',
    secret: channel?.secret ?? '',
    useSysSmtp: mail.useSystemSmpt,
    to: mail.to ?? '',
    cc: (mail.cc ?? []).join('\n'),
    bcc: (mail.bcc ?? []).join('\n'),
    smtpHost: mail.smtpHost ?? '',
    smtpPort: mail.smtpPort ? String(mail.smtpPort) : '',
    smtpUsername: mail.smtpUsername ?? '',
    smtpPassword: mail.smtpPassword ?? '',
    from: mail.from ?? '',
  };
}

/** Whether everything is there that this kind of channel needs. */
export function isComplete(type: string, form: ChannelForm): boolean {
  const { name, url, to, smtpHost, smtpPort, smtpUsername, smtpPassword } = form;
  const server = form.useSysSmtp ? [] : [smtpHost, smtpPort, smtpUsername, smtpPassword];
  const required = isEmailType(type) ? [name, to, ...server] : [name, url];
  return required.every(text => text.trim() !== '');
}

/** The system's mail server was asked for, and is known to be missing. */
export const lacksSystemMail = (type: string, form: ChannelForm, smtp: SmtpDefault | null | undefined) =>
  isEmailType(type) && form.useSysSmtp && smtp?.enabled === false;

const lines = (text: string) =>
  text
    .split('\n')
    .map(line => line.trim())
    .filter(Boolean);

export function channelFields(type: string, form: ChannelForm, desc = ''): ChannelFields {
  const isEmail = isEmailType(type);
  const emailProps = emptyEmailProps();
  if (isEmail) {
    Object.assign(emailProps, {
      useSystemSmpt: form.useSysSmtp,
      to: form.to.trim(),
      cc: lines(form.cc),
      bcc: lines(form.bcc),
    });
  }
  if (isEmail && !form.useSysSmtp) {
    Object.assign(emailProps, {
      smtpHost: form.smtpHost.trim(),
      smtpPort: Number.parseInt(form.smtpPort, 10) || 0,
      smtpUsername: form.smtpUsername.trim(),
      smtpPassword: form.smtpPassword,
      from: form.from.trim(),
    });
  }
  return {
    type,
    language: form.language,
    name: form.name.trim(),
    desc,
    url: isEmail ? '' : form.url.trim(),
    secret: isEmail ? '' : form.secret,
    emailProps,
  };
}
