/** Stands where there is no value, which is not the same as zero. */
export function NoValue() {
  return <span className="text-muted-foreground">{'—'}</span>;
}
