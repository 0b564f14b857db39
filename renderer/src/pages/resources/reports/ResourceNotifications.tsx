/** The reports on resources that go to channels on a schedule. */
export function ResourceNotifications() {
  return <div />;
}
