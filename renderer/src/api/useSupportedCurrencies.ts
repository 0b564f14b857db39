import { ExchangeService } from './ExchangeService.ts';
import { qk } from './queryKeys.ts';
import { useAsyncData } from './useAsyncData.ts';

/** The currencies that the workspace's engine converts to; null until it has told. */
export const useSupportedCurrencies = (enabled = true): readonly string[] | null =>
  useAsyncData(async () => (await ExchangeService.listSupportedCurrencies()).data?.dataPlane?.currencies ?? null, [], {
    name: qk.exchange.supported(),
    enabled,
  }).data;
