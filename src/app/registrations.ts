// Loads everything that registers an id. The page and the tests both start from this file.
import '../core/bus'
import '../device/authStore'
import '../device/page'
import './features'

// Outside the features, a file's role in its name is enough to have it loaded.
import.meta.glob(['../**/*.{events,effects,subscriptions}.ts', '!../features/**'], { eager: true })
