/** Converts row numbers to UUIDs and back, for records that the client knows by UUID. */
export const uuidOf = (id: number) => `00000000-0000-4000-8000-${id.toString(16).padStart(12, '0')}`
export const numberOf = (uuid: unknown) => parseInt(String(uuid).slice(-12), 16)
