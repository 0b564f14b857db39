/*
 * Turns a channel's stored mail settings into a form without gaps, and passes one plain-text
 * message to an SMTP server.
 */
import { createTransport } from 'nodemailer';
import { z } from 'zod';
import type { Message } from './sendToChannel.ts';

/**
 * Null and a missing value both become an empty string, so later code has one kind of emptiness to
 * test.
 */
const text = z
  .string()
  .nullish()
  .transform(value => value ?? '');
const list = z
  .array(z.string())
  .nullish()
  .transform(value => value ?? []);

/** As the client sends and expects them, with the name's own spelling. */
export const emailProps = z.object({
  useSystemSmpt: z.boolean().default(true),
  smtpHost: text,
  smtpPort: z.number().int().min(0).max(65_535).default(0),
  smtpUsername: text,
  smtpPassword: text,
  from: text,
  to: text,
  cc: list,
  bcc: list,
});
export type EmailProps = z.infer<typeof emailProps>;

export type MailServer = { host: string; port: number; username: string; password: string; from: string };

/**
 * Rejects when the server refuses the mail; sendToChannel records that as failed.
 */
export async function sendMail(server: MailServer, { to, cc, bcc }: EmailProps, message: Message): Promise<void> {
  const { host, port, username, password, from } = server;
  const transport = createTransport({
    host,
    port,
    secure: port === 465,
    auth: username ? { user: username, pass: password } : undefined,
    // A server on this machine has no certificate that anybody could know.
    tls: { rejectUnauthorized: false },
    connectionTimeout: 10_000,
    greetingTimeout: 10_000,
  });
  // An empty sender falls back to the login name.
  const mail = { from: from || username, to, cc, bcc, subject: message.title, text: message.text };
  // Keeps nodemailer from reading message content out of files or URLs.
  await transport.sendMail({ ...mail, disableFileAccess: true, disableUrlAccess: true });
}
