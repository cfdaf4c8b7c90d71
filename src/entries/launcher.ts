import '../components/theme.css'

console.log('launcher')
