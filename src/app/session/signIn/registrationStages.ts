/** The names of the two steps of a registration that ask something of the newcomer. */
export const REGISTRATION_TOKEN_STAGE = "m.login.registration_token";
export const EMAIL_IDENTITY_STAGE = "m.login.email.identity";
