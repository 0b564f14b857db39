import { isPort } from '#common/isPort.ts';
import { mailAddresses } from '#common/mailAddresses.ts';
import type { SecretFields } from '#common/secretFields.ts';
import { withoutInvisible } from '#common/withoutInvisible.ts';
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

/** An empty one is missing, not wrong. */
export const isWrongPort = (text: string): boolean => text.trim() !== '' && !isPort(Number(text));

const addresses = (text: string): string[] => mailAddresses(text).map(each => each.text);

export const isWrongAddress = (text: string): boolean => mailAddresses(text).some(({ address }) => !address);

/** Whether everything is there that this kind of channel needs. */
export function isComplete(type: string, form: ChannelForm): boolean {
  const { name, url, to, smtpHost, smtpPort, smtpUsername, smtpPassword } = form;
  const server = form.useSysSmtp ? [] : [smtpHost, smtpPort, smtpUsername, smtpPassword];
  const required = isEmailType(type) ? [name, to, ...server] : [name, url];
  const isServerWrong = !form.useSysSmtp && (isWrongPort(smtpPort) || isWrongAddress(form.from));
  const isWrong = isEmailType(type) && (isServerWrong || [to, form.cc, form.bcc].some(isWrongAddress));
  return !isWrong && required.every(text => text.trim() !== '');
}

/** The system's mail server was asked for, and is known to be missing. */
export const lacksSystemMail = (type: string, form: ChannelForm, smtp: SmtpDefault | null | undefined) =>
  isEmailType(type) && form.useSysSmtp && smtp?.enabled === false;

export function channelFields(type: string, form: ChannelForm, desc = ''): ChannelFields {
  const isEmail = isEmailType(type);
  const emailProps = emptyEmailProps();
  if (isEmail) {
    Object.assign(emailProps, {
      useSystemSmpt: form.useSysSmtp,
      to: addresses(form.to).join(', '),
      cc: addresses(form.cc),
      bcc: addresses(form.bcc),
    });
  }
  if (isEmail && !form.useSysSmtp) {
    Object.assign(emailProps, {
      smtpHost: form.smtpHost.trim(),
      smtpPort: Number(form.smtpPort) || 0,
      smtpUsername: form.smtpUsername.trim(),
      smtpPassword: form.smtpPassword,
      from: addresses(form.from).join(', '),
    });
  }
  return {
    type,
    language: form.language,
    name: form.name.trim(),
    desc,
    url: isEmail ? '' : withoutInvisible(form.url).trim(),
    secret: isEmail ? '' : withoutInvisible(form.secret).trim(),
    emailProps,
  };
}
