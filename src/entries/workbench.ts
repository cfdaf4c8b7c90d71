import '../components/theme.css'

console.log('workbench')
