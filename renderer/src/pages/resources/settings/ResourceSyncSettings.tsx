/** When the resources of each account are read anew. */
export function ResourceSyncSettings() {
  return <div />;
}
