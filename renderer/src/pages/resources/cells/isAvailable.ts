/** Providers write "Available" in many ways, and so the opposite: "Unavailable", "not available". */
export const isAvailable = (status = ''): boolean => /avail/i.test(status) && !/(un|not[\s_-]?)avail/i.test(status);
