/** Whether a value is an object or a list. */
export const isObject = (value: unknown): value is Record<string, unknown> => typeof value === 'object' && value !== null

/** Whether a value has members by name: an object that is no list. */
export const isMembers = (value: unknown): value is Record<string, unknown> => isObject(value) && !Array.isArray(value)
