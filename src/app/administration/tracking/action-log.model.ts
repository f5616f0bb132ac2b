/** The largest number of sign-ins in a reply of the local server. It returns the newest. */
export const mostSignIns = 500;
