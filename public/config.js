// The settings of this build. sample.config.js tells what each one means.

// Required: address of the site-code registration service.
var siteCodeUrl = 'https://registration.example.org';
// Required: the app's identifiers in the two stores, for the links to an upgrade.
var appleAppId = '000000000';
var googleAppId = 'org.example.daxelmobile';
