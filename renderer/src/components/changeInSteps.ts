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
export interface Unfinished<Work = unknown> {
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
  /** Why the last attempt to finish or to take it back has failed. */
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
const waiting = new Set<() => void>();
let owner = '';

function store(next: readonly Unfinished[]): void {
  remember(KEY, JSON.stringify(next));
  changes.set(next);
}

const find = (id: string) => changes.get().find(change => change.id === id);
const note = (id: string, part: Partial<Unfinished>) =>
  store(changes.get().map(change => (change.id === id ? { ...change, ...part } : change)));
/** Forgets a change: it has ended, or the user leaves it as it is. */
export function letGo(id: string): void {
  store(changes.get().filter(change => change.id !== id));
  lookAgain();
}

/** Until something may have changed for the better. */
const aWhile = () =>
  new Promise<void>(resolve => {
    waiting.add(resolve);
    setTimeout(resolve, LOOK_AGAIN_MS);
  });

function lookAgain(): void {
  for (const goOn of waiting) goOn();
  waiting.clear();
}

/** Tells the first outcome. What has failed by then is taken back all the same, however long that takes. */
function carryOut(id: string, isNew = false): Promise<unknown> {
  const told = Promise.withResolvers<unknown>();
  const { name } = find(id)!;
  running.add(id);
  const attempt = async ({ kind, work, isRefused }: Unfinished) => {
    const { finish, takeBack, goesOn } = kinds.get(kind)!;
    if (!isRefused && (isNew || goesOn)) {
      try {
        told.resolve(await finish(work, kept => note(id, { work: kept })));
        return;
      } catch (error) {
        if (goesOn && mayWorkLater(error)) throw error;
        note(id, { isRefused: true });
        told.reject(error);
      }
    }
    await takeBack(find(id)?.work ?? work);
  };
  void inOrder(async () => {
    let failure: unknown;
    for (let change = find(id); change; change = find(id)) {
      try {
        if (change.owner === owner && kinds.has(change.kind)) {
          await attempt(change);
          letGo(id);
          break;
        }
      } catch (error) {
        failure = error;
        console.warn(`[changes] "${change.name}" is not finished`, error);
        note(id, { problem: errorMessage(error) ?? '' });
      }
      await aWhile();
    }
    running.delete(id);
    // Whoever still waits for a change that the user has let go hears why it wasn't finished.
    told.reject(failure);
  }, name);
  untilStored(told.promise, { name, isKept: true });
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
    kind,
    begin(name: string, work: Work): Promise<Result> {
      const id = crypto.randomUUID();
      store([...changes.get(), { id, kind, owner, name, work }]);
      return carryOut(id, true) as Promise<Result>;
    },
    /** Those that have begun and not ended. */
    useUnfinished(): readonly Unfinished<Work>[] {
      const all = useUnfinished();
      return useMemo(() => all.filter(each => each.kind === kind) as Unfinished<Work>[], [all]);
    },
  };
}

/** The changes of the user who is signed in. */
export function useUnfinished(): readonly Unfinished[] {
  const all = useStore(changes);
  return useMemo(() => all.filter(change => change.owner === owner), [all]);
}

/** Goes on with what somebody has left unfinished; nothing of others' is touched meanwhile. */
export function goOnFor(nextOwner: string): void {
  owner = nextOwner;
  changes.set([...changes.get()]);
  for (const change of changes.get()) {
    if (change.owner === owner && !running.has(change.id)) carryOut(change.id).catch(() => undefined);
  }
  lookAgain();
}
