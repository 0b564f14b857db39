import type { Engine } from '../engine.ts';
import { route, type Route } from '../router.ts';

const SYNC_MS = 8000;

/** When an engine's catalogue began its last sync; an engine starts with the copy of its last one. */
const syncs = new WeakMap<Engine, number>();
const started = Date.now();

function status(engine: Engine) {
  const since = syncs.get(engine);
  const synced = since !== undefined && Date.now() - since >= SYNC_MS;
  const dataAt = new Date(synced ? since + SYNC_MS : started).toISOString();
  return {
    source: 'public',
    syncing: since !== undefined && !synced,
    items: ['regions', 'skus', 'exchange'].map(name => ({ name, source: 'cache', dataAt, ok: true })),
  };
}

/** The catalogue of regions, products and prices that every bill is read with. */
export const offer: Route[] = [
  route('GET', '/v1/qan/offer/sync-status', {}, ({ engine }) => status(engine)),

  route('POST', '/v1/qan/offer/sync', {}, ({ engine }) => {
    if (!status(engine).syncing) syncs.set(engine, Date.now());
    return status(engine);
  }),
];
