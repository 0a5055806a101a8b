// Texts with placeholders: "Please enter a value between {0} and {1}."

const present = (value: unknown): boolean => value !== undefined && value !== null;

/** Fills the placeholders of one record's members, or of a list of values; one without a value stays as written. */
export function fillText(text: string, ...values: unknown[]): string {
  const [first] = values;
  const members = (values.length === 1 && typeof first === 'object' && first !== null ? first : values) as Record<string, unknown>;
  return text.replace(/\{([^{}]+)\}/g, (placeholder, name: string) =>
    Object.prototype.hasOwnProperty.call(members, name) && present(members[name]) ? `${members[name]}` : placeholder,
  );
}
