// Runs in the page's process, in a world of its own, before the page's code.
import { contextBridge, ipcRenderer } from 'electron';
import { makeBridge, type BridgeDescription } from '#bridge/makeBridge.ts';
import { DESCRIPTION, MESSAGE, PUSH, REQUEST, type Answer } from './messages.ts';

/**
 * The lists are replaced, never changed in place, so a listener that unsubscribes during a push
 * does not disturb the loop below.
 */
const listeners = new Map<string, ((payload: unknown) => void)[]>();
ipcRenderer.on(PUSH, (_event, channel: string, payload: unknown) => {
  for (const listener of listeners.get(channel) ?? []) {
    // A listener that throws must not keep the payload from those after it.
    try {
      listener(payload);
    } catch (error) {
      console.error(error);
    }
  }
});
/**
 * The synchronous call holds the page back until the bridge is complete.
 */
const bridge = makeBridge(ipcRenderer.sendSync(DESCRIPTION) as BridgeDescription, {
  request: async (channel, args) => {
    const answer = (await ipcRenderer.invoke(REQUEST, channel, args)) as Answer;
    if ('error' in answer) throw new Error(answer.error);
    return answer.value;
  },
  message: (channel, args) => ipcRenderer.send(MESSAGE, channel, args),
  subscribe: (channel, listener) => {
    listeners.set(channel, [...(listeners.get(channel) ?? []), listener]);
    return () => {
      // The list exists here: subscribing set it, and channels are never deleted, only left empty.
      const others = listeners.get(channel)!.filter(other => other !== listener);
      listeners.set(channel, others);
    };
  },
});
contextBridge.exposeInMainWorld('qan', { platform: process.platform, ...bridge });
