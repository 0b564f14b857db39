/** A key or an address as it is read. Chats and documents put invisible characters around what is copied there. */
export const withoutInvisible = (text: string): string => text.replace(/\p{Cf}/gu, '');
