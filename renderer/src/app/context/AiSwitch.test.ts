/*
 * Drives the switch through a fake host whose answers the test controls, to check which reading
 * ends up in the state. A reading starts with the first listener and with each change the host
 * tells of, so several can be under way at once.
 */
import { expect, test } from 'vitest';
import { fakeBridge } from '#page/dev/fakeBridge.ts';
import { AiSwitch } from './AiSwitch.ts';

test('the latest reading holds, whatever order the answers come in', async () => {
  const readings: PromiseWithResolvers<boolean>[] = [];
  const host = fakeBridge({
    'agent.engines.getEnabled': () => {
      // Each request gets a promise of its own, which lets the test answer them in reverse.
      readings.push(Promise.withResolvers<boolean>());
      return readings.at(-1)!.promise;
    },
  });
  const ai = new AiSwitch(host.qan.agent);
  // Starts reading 0; the push below starts reading 1.
  ai.subscribe(() => undefined);
  host.push('agent.onEnginesChanged');
  expect(ai.get()).toMatchObject({ enabled: false, ready: false });

  readings[1]!.resolve(false);
  // Enabled was false from the start, so it is ready that shows the answer has arrived.
  await expect.poll(ai.get).toMatchObject({ enabled: false, ready: true });
  readings[0]!.resolve(true);
  await readings[0]!.promise;
  expect(ai.get().enabled).toBe(false);
});

test('a switch that cannot be read counts as off, until the host tells of a change', async () => {
  // Called through a closure below, so that a later assignment changes what the host answers.
  let answer = () => Promise.reject<boolean>(new Error('No host'));
  const host = fakeBridge({ 'agent.engines.getEnabled': () => answer() });
  const ai = new AiSwitch(host.qan.agent);
  ai.subscribe(() => undefined);
  await expect.poll(ai.get).toMatchObject({ enabled: false, ready: true, error: new Error('No host') });

  answer = () => Promise.resolve(true);
  host.push('agent.onEnginesChanged');
  // Compares the whole state: a good reading also clears the earlier error.
  await expect.poll(ai.get).toEqual({ enabled: true, ready: true, error: null });
});
