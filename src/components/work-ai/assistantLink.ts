/** Answers may lead only to screens of the centre that they are about. */
export const isAssistantLink = (address: unknown, center: string): address is string =>
  typeof address === 'string' && address.startsWith(`/center/${center}/`) && !address.includes('..')
