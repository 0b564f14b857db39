import type { Queries } from '../database.ts';
import type { Engine } from '../engine.ts';
import { findRecord, type Stored } from '../records.ts';
import { conflict, EngineError, notFound } from '../router.ts';
import { sql } from '../sql.ts';
import { newId } from '../users.ts';
import { emailProps, type MailServer, sendMail } from './mail.ts';
import { postToRobot } from './robots.ts';

export type Message = {
  title: string;
  /** In the simple marks that all platforms read: lines and lists. */
  text: string;
};

/** What a message is about: a view's topic, a report, an alert. */
export type About = { topic: string; subject?: string };

/** Everything that was sent, or should have been. */
export const sendingTable = sql`create table if not exists sendings (
  id text primary key, sent_at timestamptz not null default now(), channel_id text not null, topic text not null,
  subject text not null, title text not null, text text not null, outcome text not null, problem text not null)`;

export async function channelOf(queries: Queries, id: string): Promise<Stored<'channel'>> {
  const channel = await findRecord(queries, 'channel', id);
  if (!channel) throw notFound('Channel');
  return channel;
}

/**
 * Sends a message and keeps what became of it; tells whether it left. Only what listens on this machine is really
 * written to: the sample company's addresses lead nowhere.
 */
export async function sendToChannel(engine: Engine, id: string, message: Message, about: About): Promise<boolean> {
  const channel = await channelOf(engine.database, id);
  if (!channel.data.enabled) throw conflict('This channel is switched off');
  const keep = (outcome: 'sent' | 'kept' | 'failed', problem = '') =>
    engine.database.rows(sql`
      insert into sendings (id, channel_id, topic, subject, title, text, outcome, problem)
      values (${newId('s')}, ${id}, ${about.topic}, ${about.subject ?? ''}, ${message.title}, ${message.text}, ${outcome}, ${problem})`);
  try {
    const sent = await deliver(engine, channel, message);
    await keep(sent ? 'sent' : 'kept');
    return sent;
  } catch (cause) {
    const problem = problemOf(cause);
    await keep('failed', problem);
    throw new EngineError(`"${channel.data.name}" did not take the message: ${problem}`, { status: 502, cause });
  }
}

/** The same for a user who waits for it: what doesn't leave isn't called sent. */
export async function sendAsAsked(engine: Engine, id: string, message: Message, about: About): Promise<void> {
  if (await sendToChannel(engine, id, message, about)) return;
  throw conflict('Nothing was sent: sample data only goes to addresses on this machine');
}

async function deliver(engine: Engine, { data }: Stored<'channel'>, message: Message): Promise<boolean> {
  const { type, url, secret } = data;
  if (type !== 'Email') {
    if (!URL.canParse(url) || !isHere(new URL(url).hostname)) return false;
    await postToRobot(type, { url, secret }, message);
    return true;
  }
  const mail = emailProps.parse(data.emailProps);
  const server: MailServer = mail.useSystemSmpt
    ? engine.settings.mailServer
    : {
        host: mail.smtpHost,
        port: mail.smtpPort,
        username: mail.smtpUsername,
        password: mail.smtpPassword,
        from: mail.from,
      };
  if (!server.host) throw new Error('The system has no mail server');
  if (!isHere(server.host)) return false;
  await sendMail(server, mail, message);
  return true;
}

const isHere = (host: string) => ['127.0.0.1', 'localhost'].includes(host);

/** A failed request says why in its cause. */
function problemOf(error: unknown): string {
  if (!(error instanceof Error)) return String(error);
  const { message, code } = (error.cause ?? {}) as Partial<NodeJS.ErrnoException>;
  return message || code || error.message;
}
