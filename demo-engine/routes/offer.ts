import type { Engine } from '../engine.ts';
import { route, type Route } from '../router.ts';

const SYNC_MS = 8000;
const HOUR = 3_600_000;

/** When an engine's catalogue began its last sync; an engine starts with the copy of its last one. */
const syncs = new WeakMap<Engine, number>();
const started = Date.now();

function status(engine: Engine) {
  const { catalogueHours } = engine.settings;
  const since = syncs.get(engine);
  const synced = since !== undefined && Date.now() - since >= SYNC_MS;
  const isOld = catalogueHours > 0 && !synced;
  const dataAt = new Date(isOld ? started - catalogueHours * HOUR : synced ? since + SYNC_MS : started).toISOString();
  const ok = !isOld || since !== undefined;
  return {
    source: 'public',
    syncing: since !== undefined && !synced,
    items: ['regions', 'skus', 'exchange'].map(name => ({ name, source: 'cache', dataAt, ok })),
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
