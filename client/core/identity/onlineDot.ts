/** Colours the dot beside somebody's state, by the server's `online_status`. */
export const onlineDot = (status = 0, offline = 'bg-faint'): string =>
  status === 2 ? 'bg-away' : status > 0 ? 'bg-online' : offline
