export const WRONG_PASSWORDS_FILE = "wyndlark_wrong_passwords.py";
export const WRONG_PASSWORDS_CLASS = "wyndlark_wrong_passwords.EachCounts";

/** Of one account. Any page that is open in a browser on this machine could else try out a dictionary. */
export const WRONG_PASSWORDS_LIMIT = { per_second: 0.2, burst_count: 30 };

/**
 * Has Synapse count wrong passwords wherever it looks at one. By itself it does so at the log-in only, while for instance a
 * sign-up tells just as well whether the password of any account is right.
 */
export const WRONG_PASSWORDS_MODULE = `
class EachCounts:
    def __init__(self, config, api):
        handler = api._hs.get_auth_handler()
        validate = handler.validate_login

        async def count(submission, ratelimit=True, **more):
            return await validate(submission, ratelimit=True, **more)

        handler.validate_login = count
`;
