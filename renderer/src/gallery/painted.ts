/** Nobody would wait for longer. */
const MAX_MS = 30_000;

export const frame = () => new Promise<number>(resolve => void requestAnimationFrame(resolve));

/** Waits for the frame that shows something, and until that frame is painted. */
export async function painted(shows: () => boolean): Promise<number> {
  const asked = performance.now();
  while (!shows()) if ((await frame()) - asked > MAX_MS) throw new Error(`Never shown: ${shows.toString()}`);
  await frame();
  await new Promise(resolve => void setTimeout(resolve, 0));
  return performance.now();
}

export const median = (times: number[]) => times.toSorted((one, other) => one - other)[Math.floor(times.length / 2)]!;
