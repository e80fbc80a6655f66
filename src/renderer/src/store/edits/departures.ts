let departures = 0;

/** How often the user has left this window: another program may have changed keyboards since, which tells nobody. */
export const countDepartures = () => departures;

/** From now on. */
export const followFocus = () => window.addEventListener('blur', () => void (departures += 1));
