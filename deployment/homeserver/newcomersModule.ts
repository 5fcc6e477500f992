export const NEWCOMERS_FILE = "wyndlark_newcomers.py";
export const NEWCOMERS_CLASS = "wyndlark_newcomers.Newcomers";

/**
 * Tells Synapse who comes from a provider. By itself it would take an e-mail address away from the account that has it,
 * whose owner could then neither sign in with it nor get a new password.
 */
export const NEWCOMERS_MODULE = `
from synapse.handlers.oidc import JinjaOidcMappingProvider
from synapse.util.threepids import canonicalise_email

class Newcomers(JinjaOidcMappingProvider):
    def __init__(self, config, module_api):
        super().__init__(config, module_api)
        self._api = module_api

    async def map_user_attributes(self, userinfo, token, failures):
        attributes = await super().map_user_attributes(userinfo, token, failures)
        attributes["emails"] = [email for email in attributes["emails"] if not await self._is_taken(email)]
        return attributes

    async def _is_taken(self, email):
        def look(transaction):
            query = "SELECT 1 FROM user_threepids WHERE medium = 'email' AND address = ?"
            transaction.execute(query, (canonicalise_email(email),))
            return transaction.fetchone() is not None
        return await self._api.run_db_interaction("wyndlark_newcomers", look)
`;
