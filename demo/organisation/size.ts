/** "small" is made to be looked at, "large" to be measured with. */
export type Size = 'small' | 'large'
