/** The local server answers with no more sign-ins than these, the newest. */
export const mostSignIns = 500;
