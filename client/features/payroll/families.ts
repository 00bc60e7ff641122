/** Wages and bonuses that aren't booked yet: their tax is worked out anew with everything that changes somebody's year. */
export const wageDrafts = ['payroll-records', 'annual-bonus']
