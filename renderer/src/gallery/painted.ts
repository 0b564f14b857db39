export const frame = () => new Promise<number>(resolve => void requestAnimationFrame(resolve));

/** Waits for the frame that shows something, and until that frame is painted. */
export async function painted(shows: () => boolean): Promise<number> {
  while (!shows()) await frame();
  await frame();
  await new Promise(resolve => void setTimeout(resolve, 0));
  return performance.now();
}

export const median = (times: number[]) => times.toSorted((one, other) => one - other)[Math.floor(times.length / 2)]!;
