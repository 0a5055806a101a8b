// Values as users and servers read them: one that is missing is the same as an empty text.

export const asText = (value: unknown): string => `${value ?? ''}`;
export const isEmpty = (value: unknown): boolean => (value ?? '') === '';
