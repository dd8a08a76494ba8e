/** Charm coins for one diamond, and for one yuan. */
export const charmRates = { ml2zs: 10, ml2rmb: 10 }
