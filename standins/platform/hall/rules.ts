/** The messaging group into which a club's open requests are announced. */
export const hallOf = (club: { id: number }) => `hall-${club.id}`
