/** Whether a cost centre's path ends in another one, which may leave out the first names: "/North/Dev" in "Dev". */
export const endsInPath = (path: string, end: string): boolean => `/${path}`.endsWith(`/${end}`);
