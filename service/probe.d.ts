/**
 * Declares a single numeric constant for the type checker.
 */
export declare const y: number
