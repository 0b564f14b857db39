import { z } from 'zod';
import { findRecord, listRecords } from '../records.ts';
import { conflict, notFound, route, type Route } from '../router.ts';

/** The channels to which bills and alerts can be sent. */
export const notifications: Route[] = [
  route('GET', '/v1/qan/notification/webhook', {}, async ({ engine }) => ({
    webhookList: (await listRecords(engine.database, 'channel')).map(({ id, data }) => ({ id, ...data })),
  })),

  // Sample channels lead nowhere: what is sent to one is taken and forgotten.
  route('POST', '/v1/qan/notification/webhook/:channelId/notify', { body: z.unknown() }, async ({ engine, params }) => {
    const channel = await findRecord(engine.database, 'channel', params.channelId);
    if (!channel) throw notFound('Channel');
    if (!channel.data.enabled) throw conflict('This channel is switched off');
  }),
];
