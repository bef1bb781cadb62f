/** The Client Build: named to the site with every request, which turns away builds that are too old. */
export const BUILD_NUMBER = 25;
