/** Megabytes by which this process grows at the most while it works. */
export async function memoryGrownBy(work: () => Promise<unknown>): Promise<number> {
  const before = process.memoryUsage.rss();
  let most = before;
  const sampling = setInterval(() => (most = Math.max(most, process.memoryUsage.rss())), 20);
  try {
    await work();
  } finally {
    clearInterval(sampling);
  }
  return (most - before) / 1024 ** 2;
}
