import { robotFailure } from '#common/robotAnswer.ts';
import type { Queries } from '../database.ts';
import type { Engine } from '../engine.ts';
import { log } from '../log.ts';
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

interface Outcome {
  sent: boolean;
  /** Recipients who did not get what left. */
  refused: string[];
}

/**
 * Sends a message and keeps what became of it. Only what listens on this machine is really written to: the sample
 * company's addresses lead nowhere.
 */
export async function sendToChannel(engine: Engine, id: string, message: Message, about: About): Promise<Outcome> {
  const channel = await channelOf(engine.database, id);
  if (!channel.data.enabled) throw conflict('This channel is switched off');
  const keep = async (outcome: 'sent' | 'kept' | 'failed', problem = '') => {
    const noted = engine.database.rows(sql`
      insert into sendings (id, channel_id, topic, subject, title, text, outcome, problem)
      values (${newId('s')}, ${id}, ${about.topic}, ${about.subject ?? ''}, ${message.title}, ${message.text}, ${outcome}, ${problem})`);
    // What has left must not leave again for want of a note.
    await noted.catch((error: unknown) => log('WARN', 'sendings', String(error)));
  };
  try {
    const outcome = await deliver(engine, channel, message);
    const refusal = refusalOf(outcome);
    if (refusal) log('WARN', 'sendings', `"${channel.data.name}": ${refusal}`);
    await keep(outcome.sent ? 'sent' : 'kept', refusal);
    return outcome;
  } catch (cause) {
    const problem = robotFailure(cause);
    await keep('failed', problem);
    throw new EngineError(`"${channel.data.name}" did not take the message: ${problem}`, { status: 502, cause });
  }
}

const refusalOf = ({ refused }: Outcome) => (refused.length > 0 ? `The mail server refused ${refused.join(', ')}` : '');

/** The same for a user who waits for it: what doesn't leave, or misses somebody, isn't called sent. */
export async function sendAsAsked(engine: Engine, id: string, message: Message, about: About): Promise<void> {
  const outcome = await sendToChannel(engine, id, message, about);
  if (!outcome.sent) throw conflict('Nothing was sent: sample data only goes to addresses on this machine');
  const refusal = refusalOf(outcome);
  if (refusal) throw new EngineError(`${refusal}. Everybody else has got the message`, { status: 502 });
}

async function deliver(engine: Engine, { data }: Stored<'channel'>, message: Message): Promise<Outcome> {
  const kept = { sent: false, refused: [] };
  const { type, url, secret } = data;
  if (type !== 'Email') {
    if (!URL.canParse(url) || !isHere(new URL(url).hostname)) return kept;
    await postToRobot(type, { url, secret }, message);
    return { sent: true, refused: [] };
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
  if (!isHere(server.host)) return kept;
  return { sent: true, refused: await sendMail(server, mail, message) };
}

const isHere = (host: string) => ['127.0.0.1', 'localhost'].includes(host);
