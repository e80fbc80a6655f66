/**
 * How long a test waits for one thing, in ms. Only what hangs takes so long, also on a machine that has much else to do:
 * nothing in a test may depend on how quick the machine is.
 */
export const PATIENCE = 60_000;
