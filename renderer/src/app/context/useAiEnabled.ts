/*
 * Gives components the state of one shared `AiSwitch` per bridge, along with its `update` and
 * `refresh`, and renders them again when that state changes.
 */
import { useSyncExternalStore } from 'react';
import type { Bridge } from '#bridge/index.ts';
import { AiSwitch, type AiSwitchState } from './AiSwitch.ts';

const switches = new WeakMap<Bridge, AiSwitch>();

/** The page's own: made when it is first asked for. */
export function aiSwitch(): AiSwitch {
  const known = switches.get(window.qan) ?? new AiSwitch(window.qan.agent);
  switches.set(window.qan, known);
  return known;
}

export function useAiEnabled(): AiSwitchState & Pick<AiSwitch, 'update' | 'refresh'> {
  // These are called without their instance, so they must not depend on a receiver.
  const { subscribe, get, update, refresh } = aiSwitch();
  return { ...useSyncExternalStore(subscribe, get), update, refresh };
}
