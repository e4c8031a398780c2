// The terms of an org that has none of its own. Whoever shows them puts the org's name in place of $ORG_NAME$.

export const defaultTerms = `Welcome to Tolvar!

1. Whatever you post here is private to $ORG_NAME$. Using Tolvar is voluntary, but you must act responsibly and follow the social media, e-mail usage, internet and acceptable use policies of $ORG_NAME$. Signing out is your own responsibility.

2. Your use of Tolvar is subject to the licence agreement between its provider and $ORG_NAME$. The provider may process your data to deliver the service; that data belongs to $ORG_NAME$.

3. The provider keeps a disclosures policy on the very limited cases in which the security of the community is put before privacy. You can read it at https://www.example.org/privacy.`
