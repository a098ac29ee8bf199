/** Does something while no other process installs or builds in this folder. */
export function oneAtATime<Result>(work: () => Result | Promise<Result>): Promise<Result>;
