import { useMemo } from 'react';
import { oneAfterAnother } from '#common/oneAfterAnother.ts';
import { mayWorkLater } from '#page/api/errorKind.ts';
import { errorMessage } from '#page/api/errorMessage.ts';
import { untilStored } from '#page/api/unstored.ts';
import { recallJson, remember } from '#page/config/remembered.ts';
import { createStore, useStore } from './createStore.ts';

const KEY = 'changes.unfinished';
const LOOK_AGAIN_MS = 5000;

/** A change of several writes that has begun. */
interface Unfinished<Work = unknown> {
  id: string;
  kind: string;
  /** The workspace and the user. */
  owner: string;
  /** As the user knows it. */
  name: string;
  /** What is left to do must follow from this and from what is stored. */
  work: Work;
  /** What has been written of it is being taken back. */
  isRefused?: true;
  /** Why it waits for the engine. */
  problem?: string;
}

interface Steps<Work, Result> {
  /** Does all of it, or what an earlier attempt has left. `keep` notes what a later one must know. */
  finish: (work: Work, keep: (work: Work) => void) => Promise<Result>;
  /** Puts back what was before, as far as `finish` has got. */
  takeBack: (work: Work) => Promise<unknown>;
  /** Otherwise a change that was cut off is taken back. */
  goesOn?: true;
}

// oxlint-disable-next-line typescript/no-explicit-any
const kinds = new Map<string, Steps<any, unknown>>();
const changes = createStore((recallJson(KEY) ?? []) as readonly Unfinished[]);
const inOrder = oneAfterAnother();
const running = new Set<string>();
let owner = '';
let signIn = Promise.withResolvers<void>();

function store(next: readonly Unfinished[]): void {
  remember(KEY, JSON.stringify(next));
  changes.set(next);
}

const find = (id: string) => changes.get().find(change => change.id === id)!;
const note = (id: string, part: Partial<Unfinished>) =>
  store(changes.get().map(change => (change.id === id ? { ...change, ...part } : change)));

/** Does a step in the name of the change's owner, as soon as the engine can be reached. */
async function inReach<Result>(id: string, step: (work: unknown) => Promise<Result>): Promise<Result> {
  for (;;) {
    const change = find(id);
    try {
      if (change.owner === owner) return await step(change.work);
    } catch (error) {
      if (!mayWorkLater(error)) throw error;
      note(id, { problem: errorMessage(error) ?? '' });
    }
    await Promise.race([signIn.promise, new Promise(resolve => setTimeout(resolve, LOOK_AGAIN_MS))]);
  }
}

/** Tells how a change ends. What has failed is taken back after that, however long it takes. */
function carryOut(id: string, isNew = false): Promise<unknown> {
  const { kind, name, isRefused } = find(id);
  const { finish, takeBack, goesOn } = kinds.get(kind)!;
  const told = Promise.withResolvers<unknown>();
  const doAll = (work: unknown) => finish(work, kept => note(id, { work: kept }));
  running.add(id);
  inOrder(async () => {
    if (!isRefused && (isNew || goesOn)) {
      try {
        told.resolve(await (goesOn ? inReach(id, doAll) : doAll(find(id).work)));
        return;
      } catch (error) {
        note(id, { isRefused: true });
        told.reject(error);
      }
    }
    await inReach(id, takeBack);
  }, name)
    .catch((error: unknown) => console.error(`[changes] "${name}" could not be taken back`, error))
    .finally(() => {
      running.delete(id);
      store(changes.get().filter(change => change.id !== id));
      told.resolve(undefined);
    });
  untilStored(told.promise, { name });
  return told.promise;
}

/**
 * A change that takes several writes. It is noted before the first one, on this computer, so that it is finished or taken
 * back also after the engine was out of reach, the page was left or the program closed. Changes of one name follow one
 * another.
 */
export function changeInSteps<Work, Result>(kind: string, steps: Steps<Work, Result>) {
  kinds.set(kind, steps);
  return {
    begin(name: string, work: Work): Promise<Result> {
      const id = crypto.randomUUID();
      store([...changes.get(), { id, kind, owner, name, work }]);
      return carryOut(id, true) as Promise<Result>;
    },
    /** Those of the user who is signed in that have begun and not ended. */
    useUnfinished(): readonly Unfinished<Work>[] {
      const all = useStore(changes);
      return useMemo(
        () => all.filter(change => change.kind === kind && change.owner === owner) as Unfinished<Work>[],
        [all],
      );
    },
  };
}

/** Whether somebody has left a change unfinished. */
export const hasUnfinished = (of: string): boolean => changes.get().some(change => change.owner === of);

/** Goes on with what somebody has left unfinished; nothing of others' is touched meanwhile. */
export function goOnFor(nextOwner = owner): void {
  owner = nextOwner;
  signIn.resolve();
  signIn = Promise.withResolvers();
  changes.set([...changes.get()]);
  for (const { id, kind, owner: whose } of changes.get()) {
    if (whose === owner && kinds.has(kind) && !running.has(id)) carryOut(id).catch(() => undefined);
  }
}
