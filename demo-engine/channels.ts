import { z } from 'zod';
import { type Caller, ownChannel } from './access.ts';
import { conflict, invalid } from './router.ts';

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

/** The sample company's addresses lead nowhere: nothing is ever called sent. */
export async function refuseToSend(call: Caller, channelId: string): Promise<never> {
  const { data } = await ownChannel(call, channelId);
  throw conflict(data.enabled ? 'Nothing was sent: these are sample data' : 'This channel is switched off');
}

export function refuseBadSchedule(spec: string): void {
  if (![5, 6].includes(spec.trim().split(/\s+/).length)) throw invalid(`"${spec}" is not a schedule`);
}
